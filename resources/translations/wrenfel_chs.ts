<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
  <context>
    <name>Kit</name>
    <message>
      <source> (%1 duplicate)</source>
      <translation>（%1 个重复）</translation>
    </message>
    <message>
      <source>"%1": %2</source>
      <translation>"%1"：%2</translation>
    </message>
    <message>
      <source>%1 (needs %2 or earlier)</source>
      <translation>%1（需要 %2 或更低版本）</translation>
    </message>
    <message>
      <source>%1 (needs %2 or later)</source>
      <translation>%1（需要 %2 或更高版本）</translation>
    </message>
    <message>
      <source>%1 found</source>
      <translation>找到 %1 个</translation>
    </message>
    <message>
      <source>%1 objects audited</source>
      <translation>已核查 %1 个对象</translation>
    </message>
    <message>
      <source>%1 only valid in Model Space.</source>
      <translation>%1 仅在模型空间中有效。</translation>
    </message>
    <message>
      <source>%1 time(s)</source>
      <translation>%1 次</translation>
    </message>
    <message>
      <source>%1 to a plain surface</source>
      <translation>%1 转为普通曲面</translation>
    </message>
    <message>
      <source>%1 to a proxy</source>
      <translation>%1 转为代理对象</translation>
    </message>
    <message>
      <source>%1 to simpler entities</source>
      <translation>%1 转为更简单的图形</translation>
    </message>
    <message>
      <source>%1 to the form of this version</source>
      <translation>%1 转为此版本的形式</translation>
    </message>
    <message>
      <source>%1, whose picture is kept</source>
      <translation>%1（图形保留）</translation>
    </message>
    <message>
      <source>*Invalid selection*</source>
      <translation>*选择无效*</translation>
    </message>
    <message>
      <source>, %1 removed</source>
      <translation>，移除 %1 个</translation>
    </message>
    <message>
      <source>, %1 total</source>
      <translation>，总计 %1 个</translation>
    </message>
    <message>
      <source>.dwg file is encrypted</source>
      <translation>DWG 文件已加密</translation>
    </message>
    <message>
      <source>A file header has a wrong checksum.</source>
      <translation>一个文件头的校验和有误。</translation>
    </message>
    <message>
      <source>A header or map of the file is damaged; its copy was used.</source>
      <translation>文件头或映射表已损坏，已使用其副本。</translation>
    </message>
    <message>
      <source>A number</source>
      <translation>有效数值</translation>
    </message>
    <message>
      <source>Above 0</source>
      <translation>大于 0</translation>
    </message>
    <message>
      <source>Appended</source>
      <translation>已添加</translation>
    </message>
    <message>
      <source>At least one</source>
      <translation>至少一个</translation>
    </message>
    <message>
      <source>Block</source>
      <translation>块</translation>
    </message>
    <message>
      <source>Block "%1"</source>
      <translation>块"%1"</translation>
    </message>
    <message>
      <source>Can't open file</source>
      <translation>无法打开文件</translation>
    </message>
    <message>
      <source>Can't open file %1</source>
      <translation>无法打开文件 %1</translation>
    </message>
    <message>
      <source>Can't read file</source>
      <translation>无法读取文件</translation>
    </message>
    <message>
      <source>Can't read file %1</source>
      <translation>无法读取文件 %1</translation>
    </message>
    <message>
      <source>Can't save this format</source>
      <translation>无法保存为此格式</translation>
    </message>
    <message>
      <source>Can't scale non-uniformly</source>
      <translation>不能非等比缩放</translation>
    </message>
    <message>
      <source>Can't write file</source>
      <translation>无法写入文件</translation>
    </message>
    <message>
      <source>Can't write file %1</source>
      <translation>无法写入文件 %1</translation>
    </message>
    <message>
      <source>Centre or radius</source>
      <translation>圆心或半径</translation>
    </message>
    <message>
      <source>Current layer can't be frozen</source>
      <translation>不能冻结当前图层</translation>
    </message>
    <message>
      <source>DWG files from before R13 can't be read.</source>
      <translation>无法读取 R13 之前的 DWG 文件。</translation>
    </message>
    <message>
      <source>DWG files of this version can't be written.</source>
      <translation>无法写入该版本的 DWG 文件。</translation>
    </message>
    <message>
      <source>DXF groups of another program</source>
      <translation>其他程序的 DXF 组码</translation>
    </message>
    <message>
      <source>Damaged file</source>
      <translation>文件已损坏</translation>
    </message>
    <message>
      <source>Damaged file: %1</source>
      <translation>文件已损坏：%1</translation>
    </message>
    <message>
      <source>Damaged pages in %1.</source>
      <translation>数据页已损坏：%1。</translation>
    </message>
    <message>
      <source>Degenerate geometry</source>
      <translation>几何图形已退化</translation>
    </message>
    <message>
      <source>Device or resource busy</source>
      <translation>设备或资源正忙</translation>
    </message>
    <message>
      <source>Dimension style</source>
      <translation>标注样式</translation>
    </message>
    <message>
      <source>Disk quota exceeded</source>
      <translation>超出磁盘配额</translation>
    </message>
    <message>
      <source>Duplicate record name</source>
      <translation>名称重复</translation>
    </message>
    <message>
      <source>Empty</source>
      <translation>为空</translation>
    </message>
    <message>
      <source>End point</source>
      <translation>端点</translation>
    </message>
    <message>
      <source>Enter a color</source>
      <translation>输入颜色</translation>
    </message>
    <message>
      <source>Enter a distance</source>
      <translation>输入距离</translation>
    </message>
    <message>
      <source>Enter a file name</source>
      <translation>输入文件名</translation>
    </message>
    <message>
      <source>Enter a point</source>
      <translation>指定点</translation>
    </message>
    <message>
      <source>Enter a real value</source>
      <translation>输入实数</translation>
    </message>
    <message>
      <source>Enter a string</source>
      <translation>输入文字</translation>
    </message>
    <message>
      <source>Enter an angle</source>
      <translation>输入角度</translation>
    </message>
    <message>
      <source>Enter an integer value</source>
      <translation>输入整数</translation>
    </message>
    <message>
      <source>Enter an option</source>
      <translation>输入选项</translation>
    </message>
    <message>
      <source>Entity %1</source>
      <translation>图形 %1</translation>
    </message>
    <message>
      <source>Entry "%1"</source>
      <translation>条目"%1"</translation>
    </message>
    <message>
      <source>Erased</source>
      <translation>已删除</translation>
    </message>
    <message>
      <source>Error: %1</source>
      <translation>错误: %1</translation>
    </message>
    <message>
      <source>Error: Out of limits</source>
      <translation>错误: 超出图形界限</translation>
    </message>
    <message>
      <source>Extended error</source>
      <translation>扩展错误</translation>
    </message>
    <message>
      <source>Extension dictionary</source>
      <translation>扩展词典</translation>
    </message>
    <message>
      <source>File</source>
      <translation>文件</translation>
    </message>
    <message>
      <source>File "%1" not found</source>
      <translation>找不到文件"%1"</translation>
    </message>
    <message>
      <source>File name too long</source>
      <translation>文件名太长</translation>
    </message>
    <message>
      <source>File too large</source>
      <translation>文件太大</translation>
    </message>
    <message>
      <source>Has a direction</source>
      <translation>具有方向</translation>
    </message>
    <message>
      <source>Height %1</source>
      <translation>高度 %1</translation>
    </message>
    <message>
      <source>Holds itself</source>
      <translation>包含自身</translation>
    </message>
    <message>
      <source>HostApp cannot decrypt data</source>
      <translation>无法解密数据</translation>
    </message>
    <message>
      <source>Input/output error</source>
      <translation>输入/输出错误</translation>
    </message>
    <message>
      <source>Invalid View</source>
      <translation>视图无效</translation>
    </message>
    <message>
      <source>Invalid array length</source>
      <translation>数组长度无效</translation>
    </message>
    <message>
      <source>Invalid extents</source>
      <translation>范围无效</translation>
    </message>
    <message>
      <source>Invalid index</source>
      <translation>索引无效</translation>
    </message>
    <message>
      <source>Invalid input</source>
      <translation>输入无效</translation>
    </message>
    <message>
      <source>Invalid name</source>
      <translation>名称无效</translation>
    </message>
    <message>
      <source>Invalid option keyword.</source>
      <translation>选项关键字无效。</translation>
    </message>
    <message>
      <source>Invalid point.</source>
      <translation>点无效。</translation>
    </message>
    <message>
      <source>Is a directory</source>
      <translation>是一个文件夹</translation>
    </message>
    <message>
      <source>Key not found</source>
      <translation>找不到该项</translation>
    </message>
    <message>
      <source>Layer</source>
      <translation>图层</translation>
    </message>
    <message>
      <source>Line type</source>
      <translation>线型</translation>
    </message>
    <message>
      <source>Lists the entity</source>
      <translation>列有该图形</translation>
    </message>
    <message>
      <source>Missing</source>
      <translation>缺失</translation>
    </message>
    <message>
      <source>Missing, repeated or of another block</source>
      <translation>缺失、重复或属于其他块</translation>
    </message>
    <message>
      <source>Name			Value		Validation	Default value</source>
      <translation>名称			值		有效值	默认值</translation>
    </message>
    <message>
      <source>Name "%1"</source>
      <translation>名称"%1"</translation>
    </message>
    <message>
      <source>No Database</source>
      <translation>没有打开的图纸</translation>
    </message>
    <message>
      <source>No error</source>
      <translation>没有错误</translation>
    </message>
    <message>
      <source>No space left on device</source>
      <translation>磁盘空间不足</translation>
    </message>
    <message>
      <source>No sub-entity at this marker</source>
      <translation>此标记处没有子图元</translation>
    </message>
    <message>
      <source>No such file or directory</source>
      <translation>文件或文件夹不存在</translation>
    </message>
    <message>
      <source>Normal</source>
      <translation>法线</translation>
    </message>
    <message>
      <source>Not a DWG or DXF drawing</source>
      <translation>不是 DWG 或 DXF 图纸</translation>
    </message>
    <message>
      <source>Not a directory</source>
      <translation>不是文件夹</translation>
    </message>
    <message>
      <source>Not a regular file</source>
      <translation>不是普通文件</translation>
    </message>
    <message>
      <source>Not applicable</source>
      <translation>不适用</translation>
    </message>
    <message>
      <source>Not implemented yet</source>
      <translation>尚未实现</translation>
    </message>
    <message>
      <source>Not initialized yet</source>
      <translation>尚未初始化</translation>
    </message>
    <message>
      <source>Not open for write</source>
      <translation>未以写入方式打开</translation>
    </message>
    <message>
      <source>Not that kind of class</source>
      <translation>对象类型不符</translation>
    </message>
    <message>
      <source>Null object id</source>
      <translation>对象标识为空</translation>
    </message>
    <message>
      <source>Object was erased</source>
      <translation>对象已被删除</translation>
    </message>
    <message>
      <source>OpenGL 3.3 is not available</source>
      <translation>OpenGL 3.3 不可用</translation>
    </message>
    <message>
      <source>Operation not permitted</source>
      <translation>不允许的操作</translation>
    </message>
    <message>
      <source>Out of memory</source>
      <translation>内存不足</translation>
    </message>
    <message>
      <source>Owner</source>
      <translation>所有者</translation>
    </message>
    <message>
      <source>Owns itself in a ring</source>
      <translation>循环从属于自身</translation>
    </message>
    <message>
      <source>Permission denied</source>
      <translation>权限不足</translation>
    </message>
    <message>
      <source>Point or option keyword required.</source>
      <translation>需要点或选项关键字。</translation>
    </message>
    <message>
      <source>Points</source>
      <translation>点</translation>
    </message>
    <message>
      <source>Read-only file system</source>
      <translation>文件系统为只读</translation>
    </message>
    <message>
      <source>Removed</source>
      <translation>已移除</translation>
    </message>
    <message>
      <source>Repeated</source>
      <translation>重复</translation>
    </message>
    <message>
      <source>Requires a color name, an index from 1 to 255, or red,green,blue.</source>
      <translation>需要颜色名称、1 到 255 的索引，或"红,绿,蓝"三个数值。</translation>
    </message>
    <message>
      <source>Requires a numeric distance or a point.</source>
      <translation>需要距离数值或点。</translation>
    </message>
    <message>
      <source>Requires a valid angle or a point.</source>
      <translation>需要有效的角度或点。</translation>
    </message>
    <message>
      <source>Requires numeric value.</source>
      <translation>需要数值。</translation>
    </message>
    <message>
      <source>Select objects:</source>
      <translation>选择对象:</translation>
    </message>
    <message>
      <source>Specify second point</source>
      <translation>指定第二个点</translation>
    </message>
    <message>
      <source>Stale file handle</source>
      <translation>文件句柄已失效</translation>
    </message>
    <message>
      <source>Text style</source>
      <translation>文字样式</translation>
    </message>
    <message>
      <source>The DWG file is damaged: no object can be found in it.</source>
      <translation>DWG 文件已损坏：其中找不到任何对象。</translation>
    </message>
    <message>
      <source>The beginning of a block belongs to no block.</source>
      <translation>块的起始标记不属于任何块。</translation>
    </message>
    <message>
      <source>The drawing has more classes than a DWG file can list.</source>
      <translation>图纸的对象类型过多，DWG 文件无法容纳。</translation>
    </message>
    <message>
      <source>The drawing is too large for a DWG file.</source>
      <translation>图纸过大，DWG 文件无法容纳。</translation>
    </message>
    <message>
      <source>The file header has a wrong checksum.</source>
      <translation>文件头的校验和有误。</translation>
    </message>
    <message>
      <source>The file was cut short while it was read</source>
      <translation>读取过程中文件被截短</translation>
    </message>
    <message>
      <source>The margins leave no room on the paper.</source>
      <translation>页边距占满了整张图纸。</translation>
    </message>
    <message>
      <source>The picture is too large for the graphics card</source>
      <translation>图像过大，显卡无法处理</translation>
    </message>
    <message>
      <source>The plot area is empty.</source>
      <translation>打印区域为空。</translation>
    </message>
    <message>
      <source>The plot scale is not a number above 0.</source>
      <translation>打印比例必须大于 0。</translation>
    </message>
    <message>
      <source>The sections had to be searched for: %1</source>
      <translation>文件的分段表已损坏：%1</translation>
    </message>
    <message>
      <source>The sections of the file can't be found: %1.</source>
      <translation>找不到文件的各分段：%1。</translation>
    </message>
    <message>
      <source>The view to plot doesn't exist.</source>
      <translation>要打印的视图不存在。</translation>
    </message>
    <message>
      <source>Too many open files</source>
      <translation>打开的文件过多</translation>
    </message>
    <message>
      <source>Total errors found %1 fixed %2</source>
      <translation>共发现 %1 个错误，已修复 %2 个</translation>
    </message>
    <message>
      <source>Unexpected end of file</source>
      <translation>文件意外结束</translation>
    </message>
    <message>
      <source>Unsupported version</source>
      <translation>不支持的版本</translation>
    </message>
    <message>
      <source>VBA project</source>
      <translation>VBA 工程</translation>
    </message>
    <message>
      <source>a count is larger than the data</source>
      <translation>数量超出数据范围</translation>
    </message>
    <message>
      <source>a group has an unknown code</source>
      <translation>组码未知</translation>
    </message>
    <message>
      <source>a hatch has an unknown kind of edge</source>
      <translation>填充含有未知类型的边</translation>
    </message>
    <message>
      <source>a map is cut off</source>
      <translation>映射表被截断</translation>
    </message>
    <message>
      <source>a map is damaged</source>
      <translation>映射表已损坏</translation>
    </message>
    <message>
      <source>a material has a procedural texture</source>
      <translation>材质使用了程序纹理</translation>
    </message>
    <message>
      <source>a page is cut off</source>
      <translation>数据页被截断</translation>
    </message>
    <message>
      <source>a row of a table has a wrong number of cells</source>
      <translation>表格某一行的单元格数目不对</translation>
    </message>
    <message>
      <source>a section is larger than the file allows</source>
      <translation>分段大小超出文件范围</translation>
    </message>
    <message>
      <source>a size is larger than the data</source>
      <translation>长度超出数据范围</translation>
    </message>
    <message>
      <source>a solid</source>
      <translation>三维实体</translation>
    </message>
    <message>
      <source>a solid or of an unknown entity</source>
      <translation>三维实体或未知图形</translation>
    </message>
    <message>
      <source>a table overrides the borders of its style</source>
      <translation>表格覆盖了其样式的边框</translation>
    </message>
    <message>
      <source>a value has an unknown type</source>
      <translation>某个值的类型未知</translation>
    </message>
    <message>
      <source>an entry is cut off</source>
      <translation>条目被截断</translation>
    </message>
    <message>
      <source>an expression has an unknown kind of value</source>
      <translation>某个表达式的值类型未知</translation>
    </message>
    <message>
      <source>another object stands in its place</source>
      <translation>该位置是另一个对象</translation>
    </message>
    <message>
      <source>attribute with a locked position to a movable one</source>
      <translation>位置锁定的属性转为可移动的属性</translation>
    </message>
    <message>
      <source>attribute with several lines to one line</source>
      <translation>多行属性转为单行</translation>
    </message>
    <message>
      <source>background of a multiline text</source>
      <translation>多行文字的背景</translation>
    </message>
    <message>
      <source>behaviour of the grid to the default</source>
      <translation>栅格行为改为默认值</translation>
    </message>
    <message>
      <source>block or style without a name to a named one</source>
      <translation>未命名的块或样式转为已命名</translation>
    </message>
    <message>
      <source>block to one without a preview picture</source>
      <translation>块不再带预览图</translation>
    </message>
    <message>
      <source>block with limits on exploding and scaling to a free one</source>
      <translation>块的分解和缩放限制被取消</translation>
    </message>
    <message>
      <source>block without a name</source>
      <translation>没有名称的块</translation>
    </message>
    <message>
      <source>body of %1</source>
      <translation>%1的实体数据</translation>
    </message>
    <message>
      <source>both file headers are damaged</source>
      <translation>两个文件头均已损坏</translation>
    </message>
    <message>
      <source>bytes that are no groups</source>
      <translation>无法识别为组的字节</translation>
    </message>
    <message>
      <source>cells of ACAD_TABLE, which is kept as a block</source>
      <translation>ACAD_TABLE 的单元格（表格保留为块）</translation>
    </message>
    <message>
      <source>classes with a wrong checksum, read as they are</source>
      <translation>校验和有误的类定义，已按原样读取</translation>
    </message>
    <message>
      <source>colour of a book to a plain colour</source>
      <translation>配色系统颜色改为普通颜色</translation>
    </message>
    <message>
      <source>columns of a multiline text to texts of their own</source>
      <translation>多行文字的各栏改为单独的文字</translation>
    </message>
    <message>
      <source>compressed data refers to bytes before its start</source>
      <translation>压缩数据引用了起点之前的内容</translation>
    </message>
    <message>
      <source>damaged %1</source>
      <translation>已损坏的 %1</translation>
    </message>
    <message>
      <source>damaged classes: %1</source>
      <translation>已损坏的类定义：%1</translation>
    </message>
    <message>
      <source>damaged data store: %1</source>
      <translation>已损坏的数据存储区：%1</translation>
    </message>
    <message>
      <source>damaged header variables: %1</source>
      <translation>已损坏的文件头变量：%1</translation>
    </message>
    <message>
      <source>damaged object map</source>
      <translation>已损坏的对象索引</translation>
    </message>
    <message>
      <source>damaged object: %1</source>
      <translation>已损坏的对象：%1</translation>
    </message>
    <message>
      <source>data is cut off</source>
      <translation>数据被截断</translation>
    </message>
    <message>
      <source>data is cut off.</source>
      <translation>数据被截断。</translation>
    </message>
    <message>
      <source>data of %1, whose picture is kept</source>
      <translation>%1 的数据（图形保留）</translation>
    </message>
    <message>
      <source>description of a block</source>
      <translation>块的说明</translation>
    </message>
    <message>
      <source>details of a material to the default</source>
      <translation>材质的细节改为默认值</translation>
    </message>
    <message>
      <source>details of a visual style to the default</source>
      <translation>视觉样式的细节恢复为默认值</translation>
    </message>
    <message>
      <source>edge of a hatch with fit points to its control points</source>
      <translation>带拟合点的图案填充边改为控制点边</translation>
    </message>
    <message>
      <source>ellipse whose minor axis is the longer one</source>
      <translation>短轴长于长轴的椭圆</translation>
    </message>
    <message>
      <source>embedded object with locked proportions to a free one</source>
      <translation>比例锁定的嵌入对象转为不锁定</translation>
    </message>
    <message>
      <source>end of a block without its beginning</source>
      <translation>缺少起始标记的块结束标记</translation>
    </message>
    <message>
      <source>end of a sequence without its beginning</source>
      <translation>缺少起始标记的序列结束标记</translation>
    </message>
    <message>
      <source>entity whose owner is missing</source>
      <translation>缺少所有者的图形</translation>
    </message>
    <message>
      <source>extended data</source>
      <translation>扩展数据</translation>
    </message>
    <message>
      <source>extended data that is too long or has no application</source>
      <translation>过长或没有所属应用程序的扩展数据</translation>
    </message>
    <message>
      <source>flipped arrow of a dimension</source>
      <translation>标注的翻转箭头</translation>
    </message>
    <message>
      <source>frame of a multiline text</source>
      <translation>多行文字的边框</translation>
    </message>
    <message>
      <source>frames of clipped blocks that are only shown to plotted ones</source>
      <translation>剪裁块仅显示的边框改为可打印</translation>
    </message>
    <message>
      <source>geographic data in its first form</source>
      <translation>第一种形式的地理数据</translation>
    </message>
    <message>
      <source>gradient to a plain fill</source>
      <translation>渐变填充转为实体填充</translation>
    </message>
    <message>
      <source>gradient to a solid fill</source>
      <translation>渐变填充转为实体填充</translation>
    </message>
    <message>
      <source>group with a code that DWG doesn't have</source>
      <translation>DWG 不支持其组码的组</translation>
    </message>
    <message>
      <source>groups of an XRECORD to extended data</source>
      <translation>XRECORD 的组改为扩展数据</translation>
    </message>
    <message>
      <source>handle that is used twice</source>
      <translation>重复的句柄</translation>
    </message>
    <message>
      <source>hidden block to its attributes</source>
      <translation>隐藏的块改为只保留其属性</translation>
    </message>
    <message>
      <source>hidden entity</source>
      <translation>隐藏的图形</translation>
    </message>
    <message>
      <source>invalid bit code</source>
      <translation>位编码无效</translation>
    </message>
    <message>
      <source>inverted clipping of an image</source>
      <translation>图像的反向剪裁</translation>
    </message>
    <message>
      <source>invisibility of an entity</source>
      <translation>图形的不可见状态</translation>
    </message>
    <message>
      <source>it lies outside of the file</source>
      <translation>位于文件范围之外</translation>
    </message>
    <message>
      <source>its checksum is wrong</source>
      <translation>校验和有误</translation>
    </message>
    <message>
      <source>its class is not listed</source>
      <translation>类定义缺失</translation>
    </message>
    <message>
      <source>its fields run past its end</source>
      <translation>字段超出对象末尾</translation>
    </message>
    <message>
      <source>its handle is in use</source>
      <translation>句柄已被占用</translation>
    </message>
    <message>
      <source>its type is unknown</source>
      <translation>类型未知</translation>
    </message>
    <message>
      <source>later settings of a dimension style to the default</source>
      <translation>标注样式的新版设置改为默认值</translation>
    </message>
    <message>
      <source>later settings of a multileader</source>
      <translation>多重引线的新版设置</translation>
    </message>
    <message>
      <source>later system variables to their defaults</source>
      <translation>新版系统变量恢复为默认值</translation>
    </message>
    <message>
      <source>layout</source>
      <translation>布局</translation>
    </message>
    <message>
      <source>layout or view to one without a preview picture</source>
      <translation>布局或视图不再带预览图</translation>
    </message>
    <message>
      <source>layout without its block</source>
      <translation>缺少块的布局</translation>
    </message>
    <message>
      <source>leader arrow of a dimension style</source>
      <translation>标注样式的引线箭头</translation>
    </message>
    <message>
      <source>leader that extends to its text to a plain one</source>
      <translation>延伸到文字的引线改为普通引线</translation>
    </message>
    <message>
      <source>leader to one that takes the size of its text from the text</source>
      <translation>引线的文字尺寸改为取自文字本身</translation>
    </message>
    <message>
      <source>leader to one without the offset of its annotation</source>
      <translation>引线改为没有注释偏移的引线</translation>
    </message>
    <message>
      <source>lighting and visual style of a view to the default</source>
      <translation>视图的光源和视觉样式恢复为默认值</translation>
    </message>
    <message>
      <source>lighting of a named view to the default</source>
      <translation>命名视图的光照改为默认值</translation>
    </message>
    <message>
      <source>line type scale of an entity</source>
      <translation>图形的线型比例</translation>
    </message>
    <message>
      <source>line weight</source>
      <translation>线宽</translation>
    </message>
    <message>
      <source>line weight that isn't in the list</source>
      <translation>非标准线宽</translation>
    </message>
    <message>
      <source>locked viewport to a free one</source>
      <translation>锁定的视口改为未锁定</translation>
    </message>
    <message>
      <source>mark of a layer that isn't plotted</source>
      <translation>图层的不打印标记</translation>
    </message>
    <message>
      <source>mark of a viewport that is off</source>
      <translation>视口已关闭的标记</translation>
    </message>
    <message>
      <source>material of a layer</source>
      <translation>图层的材质</translation>
    </message>
    <message>
      <source>material of an entity</source>
      <translation>图形的材质</translation>
    </message>
    <message>
      <source>material of an entity to that of its layer</source>
      <translation>图形的材质改为其图层的材质</translation>
    </message>
    <message>
      <source>merged cells lie outside their table</source>
      <translation>合并的单元格超出表格</translation>
    </message>
    <message>
      <source>merged cells overlap</source>
      <translation>合并的单元格相互重叠</translation>
    </message>
    <message>
      <source>missing mark at the end of the file</source>
      <translation>缺少文件结束标记</translation>
    </message>
    <message>
      <source>missing record of a space</source>
      <translation>缺少的空间记录</translation>
    </message>
    <message>
      <source>name of a shape whose shape file is missing</source>
      <translation>缺少形文件的形的名称</translation>
    </message>
    <message>
      <source>name that is defined twice</source>
      <translation>重复定义的名称</translation>
    </message>
    <message>
      <source>name to the letters and length of old versions</source>
      <translation>名称改为旧版本允许的字符和长度</translation>
    </message>
    <message>
      <source>new position of %1</source>
      <translation>%1的新位置</translation>
    </message>
    <message>
      <source>number of a shape whose shape file is missing</source>
      <translation>缺少形文件的形的编号</translation>
    </message>
    <message>
      <source>number that can't be read</source>
      <translation>无法读取的数值</translation>
    </message>
    <message>
      <source>object map, completed by a search for objects</source>
      <translation>对象索引，已通过搜索补全</translation>
    </message>
    <message>
      <source>object that its owner didn't list</source>
      <translation>未被所有者列出的对象</translation>
    </message>
    <message>
      <source>object with a wrong checksum, read as it is</source>
      <translation>校验和错误的对象，已按原样读取</translation>
    </message>
    <message>
      <source>outline of a viewport</source>
      <translation>视口的裁剪边界</translation>
    </message>
    <message>
      <source>placing and line spacing of a dimension's text to the default</source>
      <translation>标注文字的位置和行距恢复为默认值</translation>
    </message>
    <message>
      <source>plot settings to ones without the name of a missing view</source>
      <translation>打印设置中去掉不存在的视图名称</translation>
    </message>
    <message>
      <source>plot style</source>
      <translation>打印样式</translation>
    </message>
    <message>
      <source>plot style of an entity to that of its layer</source>
      <translation>图形的打印样式改为随图层</translation>
    </message>
    <message>
      <source>polyline to one without the numbers of its vertices</source>
      <translation>多段线去掉顶点编号</translation>
    </message>
    <message>
      <source>procedural texture of a material</source>
      <translation>材质的程序贴图</translation>
    </message>
    <message>
      <source>properties of single faces of a mesh</source>
      <translation>网格中单个面的特性</translation>
    </message>
    <message>
      <source>record that is no object</source>
      <translation>不是对象的记录</translation>
    </message>
    <message>
      <source>records overlap</source>
      <translation>记录相互重叠</translation>
    </message>
    <message>
      <source>reference to an undefined block</source>
      <translation>对未定义块的引用</translation>
    </message>
    <message>
      <source>repaired</source>
      <translation>已修复</translation>
    </message>
    <message>
      <source>sequence without its end</source>
      <translation>没有结束标记的序列</translation>
    </message>
    <message>
      <source>shading in plots to the default</source>
      <translation>打印着色恢复为默认值</translation>
    </message>
    <message>
      <source>shadows of an entity to the default</source>
      <translation>图形的阴影改为默认值</translation>
    </message>
    <message>
      <source>skipped</source>
      <translation>已跳过</translation>
    </message>
    <message>
      <source>solid to one whose display lines are made anew</source>
      <translation>三维实体的显示线将重新生成</translation>
    </message>
    <message>
      <source>solid to one without its history</source>
      <translation>三维实体不再带历史记录</translation>
    </message>
    <message>
      <source>solid to one without the mark of its revision</source>
      <translation>三维实体不再带修订标记</translation>
    </message>
    <message>
      <source>solid to one without what its program put behind the body</source>
      <translation>实体不再带有其程序附在实体数据之后的内容</translation>
    </message>
    <message>
      <source>spline to one without a fit tolerance</source>
      <translation>样条曲线改为不含拟合公差</translation>
    </message>
    <message>
      <source>spline with fit points to its control points</source>
      <translation>拟合点样条曲线改为控制点样条曲线</translation>
    </message>
    <message>
      <source>stray coordinate among groups to an empty point</source>
      <translation>孤立的坐标改为空点</translation>
    </message>
    <message>
      <source>summary information</source>
      <translation>摘要信息</translation>
    </message>
    <message>
      <source>system variables that only DWG files hold to their defaults</source>
      <translation>仅 DWG 文件保存的系统变量恢复为默认值</translation>
    </message>
    <message>
      <source>table that comes twice</source>
      <translation>重复出现的表</translation>
    </message>
    <message>
      <source>text of a line type, beyond 256 characters</source>
      <translation>线型文字中超过 256 个字符的部分</translation>
    </message>
    <message>
      <source>text with a null character to one without</source>
      <translation>文字中的空字符被去除</translation>
    </message>
    <message>
      <source>the body of a solid has no end</source>
      <translation>三维实体数据缺少结尾</translation>
    </message>
    <message>
      <source>the checksum is wrong</source>
      <translation>校验和有误</translation>
    </message>
    <message>
      <source>the end of a list that is too long for DWG</source>
      <translation>超出 DWG 长度限制的列表末尾</translation>
    </message>
    <message>
      <source>the end of a text of more than 65,535 characters</source>
      <translation>文字中超过 65,535 个字符的部分</translation>
    </message>
    <message>
      <source>the end of the file, which is cut off</source>
      <translation>文件末尾（已被截断）</translation>
    </message>
    <message>
      <source>the file header is damaged</source>
      <translation>文件头已损坏</translation>
    </message>
    <message>
      <source>the references lie outside of the object</source>
      <translation>引用位于对象范围之外</translation>
    </message>
    <message>
      <source>the section is missing</source>
      <translation>缺少该分段</translation>
    </message>
    <message>
      <source>the texts lie outside of the object</source>
      <translation>文字位于对象范围之外</translation>
    </message>
    <message>
      <source>they are cut off</source>
      <translation>数据被截断</translation>
    </message>
    <message>
      <source>transparency</source>
      <translation>透明度</translation>
    </message>
    <message>
      <source>true colour to the nearest index</source>
      <translation>真彩色转为最接近的索引色</translation>
    </message>
    <message>
      <source>undefined application</source>
      <translation>未定义的应用程序</translation>
    </message>
    <message>
      <source>undefined dimension style</source>
      <translation>未定义的标注样式</translation>
    </message>
    <message>
      <source>undefined layer</source>
      <translation>未定义的图层</translation>
    </message>
    <message>
      <source>undefined line type</source>
      <translation>未定义的线型</translation>
    </message>
    <message>
      <source>undefined text style</source>
      <translation>未定义的文字样式</translation>
    </message>
    <message>
      <source>unknown fields at the end of %1</source>
      <translation>%1 末尾的未知字段</translation>
    </message>
    <message>
      <source>unknown tag</source>
      <translation>未知标记</translation>
    </message>
    <message>
      <source>unloaded external reference to a loaded one</source>
      <translation>已卸载的外部参照改为已加载</translation>
    </message>
    <message>
      <source>unreadable summary information</source>
      <translation>无法读取的摘要信息</translation>
    </message>
    <message>
      <source>value with a code that DXF doesn't have</source>
      <translation>DXF 不支持其组码的值</translation>
    </message>
    <message>
      <source>vertex or attribute that belongs to nothing</source>
      <translation>没有所属对象的顶点或属性</translation>
    </message>
    <message>
      <source>view of a model to a block that model space shows, too</source>
      <translation>模型视图转为在模型空间中也会显示的块</translation>
    </message>
    <message>
      <source>view to one without a coordinate system of its own</source>
      <translation>视图不再带自己的坐标系</translation>
    </message>
    <message>
      <source>visual style of an entity to the default</source>
      <translation>图形的视觉样式改为默认值</translation>
    </message>
  </context>
  <context>
    <name>OdqConsoleTab</name>
    <message>
      <source>    return(type is %1) = %2</source>
      <translation>    返回值（类型 %1）= %2</translation>
    </message>
    <message>
      <source>*** Diesel error at colunm %1 in next expression ***:</source>
      <translation>*** 以下 DIESEL 表达式的第 %1 列有错误 ***：</translation>
    </message>
    <message>
      <source>Command "%1" was canceled by next one</source>
      <translation>命令"%1"已被下一个命令取消</translation>
    </message>
    <message>
      <source>Invalid parameter value "%1" at "%2"</source>
      <translation>参数值"%1"无效，位于"%2"</translation>
    </message>
  </context>
  <context>
    <name>OdqPlotDialog</name>
    <message>
      <source> (missing)</source>
      <translation> (缺失)</translation>
    </message>
    <message>
      <source>%1 Error</source>
      <translation>%1 错误</translation>
    </message>
    <message>
      <source>&lt;None&gt;</source>
      <translation>&lt;无&gt;</translation>
    </message>
    <message>
      <source>&lt;Previous plot&gt;</source>
      <translation>&lt;上一次打印&gt;</translation>
    </message>
    <message>
      <source>Add page setup</source>
      <translation>添加页面设置</translation>
    </message>
    <message>
      <source>Add...</source>
      <translation>添加...</translation>
    </message>
    <message>
      <source>Apply to Layout</source>
      <translation>应用到布局</translation>
    </message>
    <message>
      <source>As displayed</source>
      <translation>按显示</translation>
    </message>
    <message>
      <source>Cancel</source>
      <translation>取消</translation>
    </message>
    <message>
      <source>Center the plot</source>
      <translation>居中打印</translation>
    </message>
    <message>
      <source>Custom</source>
      <translation>自定义</translation>
    </message>
    <message>
      <source>DPI</source>
      <translation>DPI</translation>
    </message>
    <message>
      <source>Description:</source>
      <translation>说明：</translation>
    </message>
    <message>
      <source>Display</source>
      <translation>显示</translation>
    </message>
    <message>
      <source>Draft</source>
      <translation>草稿</translation>
    </message>
    <message>
      <source>Drawing orientation</source>
      <translation>图形方向</translation>
    </message>
    <message>
      <source>Edit...</source>
      <translation>编辑...</translation>
    </message>
    <message>
      <source>Extents</source>
      <translation>范围</translation>
    </message>
    <message>
      <source>Fit to paper</source>
      <translation>布满图纸</translation>
    </message>
    <message>
      <source>Hidden</source>
      <translation>消隐</translation>
    </message>
    <message>
      <source>Hide Paperspace objects</source>
      <translation>隐藏图纸空间对象</translation>
    </message>
    <message>
      <source>Landscape</source>
      <translation>横向</translation>
    </message>
    <message>
      <source>Layout</source>
      <translation>布局</translation>
    </message>
    <message>
      <source>Less options</source>
      <translation>更少选项</translation>
    </message>
    <message>
      <source>Limits</source>
      <translation>图形界限</translation>
    </message>
    <message>
      <source>Maximum</source>
      <translation>最高</translation>
    </message>
    <message>
      <source>More options</source>
      <translation>更多选项</translation>
    </message>
    <message>
      <source>Name:</source>
      <translation>名称：</translation>
    </message>
    <message>
      <source>New page setup name:</source>
      <translation>新页面设置名：</translation>
    </message>
    <message>
      <source>None</source>
      <translation>无</translation>
    </message>
    <message>
      <source>Normal</source>
      <translation>常规</translation>
    </message>
    <message>
      <source>Not applicable</source>
      <translation>不适用</translation>
    </message>
    <message>
      <source>Number of copies</source>
      <translation>打印份数</translation>
    </message>
    <message>
      <source>OK</source>
      <translation>确定</translation>
    </message>
    <message>
      <source>Page Setup</source>
      <translation>页面设置</translation>
    </message>
    <message>
      <source>Paper size</source>
      <translation>图纸尺寸</translation>
    </message>
    <message>
      <source>Please enter a DPI between 100 and 600.</source>
      <translation>请输入 100 到 600 之间的 DPI。</translation>
    </message>
    <message>
      <source>Plot - %1</source>
      <translation>打印 - %1</translation>
    </message>
    <message>
      <source>Plot Scale</source>
      <translation>打印比例</translation>
    </message>
    <message>
      <source>Plot area</source>
      <translation>打印区域</translation>
    </message>
    <message>
      <source>Plot object lineweights</source>
      <translation>打印对象线宽</translation>
    </message>
    <message>
      <source>Plot offset (origin set to printable area)</source>
      <translation>打印偏移（原点设置在可打印区域）</translation>
    </message>
    <message>
      <source>Plot options</source>
      <translation>打印选项</translation>
    </message>
    <message>
      <source>Plot paperspace last</source>
      <translation>最后打印图纸空间</translation>
    </message>
    <message>
      <source>Plot style table (pen assignments)</source>
      <translation>打印样式表（画笔指定）</translation>
    </message>
    <message>
      <source>Plot to file</source>
      <translation>打印到文件</translation>
    </message>
    <message>
      <source>Plot upside-Down</source>
      <translation>上下颠倒打印</translation>
    </message>
    <message>
      <source>Plot with plot styles</source>
      <translation>按样式打印</translation>
    </message>
    <message>
      <source>Plotter:</source>
      <translation>绘图仪：</translation>
    </message>
    <message>
      <source>Portrait</source>
      <translation>纵向</translation>
    </message>
    <message>
      <source>Presentation</source>
      <translation>演示</translation>
    </message>
    <message>
      <source>Preview</source>
      <translation>预览</translation>
    </message>
    <message>
      <source>Printer/plotter</source>
      <translation>打印机/绘图仪</translation>
    </message>
    <message>
      <source>Properties...</source>
      <translation>特性...</translation>
    </message>
    <message>
      <source>Quality</source>
      <translation>质量</translation>
    </message>
    <message>
      <source>Rendered</source>
      <translation>渲染</translation>
    </message>
    <message>
      <source>Save changes to layout</source>
      <translation>将修改保存到布局</translation>
    </message>
    <message>
      <source>Scale lineweights</source>
      <translation>缩放线宽</translation>
    </message>
    <message>
      <source>Scale:</source>
      <translation>比例：</translation>
    </message>
    <message>
      <source>Setup%1</source>
      <translation>设置%1</translation>
    </message>
    <message>
      <source>Shade plot</source>
      <translation>着色打印</translation>
    </message>
    <message>
      <source>Shaded viewport options</source>
      <translation>着色视口选项</translation>
    </message>
    <message>
      <source>The layout will not be plotted unless a new plotter configuration name is selected.</source>
      <translation>选择新的绘图仪配置名称之前，不会打印此布局。</translation>
    </message>
    <message>
      <source>View</source>
      <translation>视图</translation>
    </message>
    <message>
      <source>What to plot:</source>
      <translation>打印范围：</translation>
    </message>
    <message>
      <source>Where:</source>
      <translation>位置：</translation>
    </message>
    <message>
      <source>Window</source>
      <translation>窗口</translation>
    </message>
    <message>
      <source>Window&lt;</source>
      <translation>窗口&lt;</translation>
    </message>
    <message>
      <source>Wireframe</source>
      <translation>线框</translation>
    </message>
    <message>
      <source>X:</source>
      <translation>X：</translation>
    </message>
    <message>
      <source>Y:</source>
      <translation>Y：</translation>
    </message>
    <message>
      <source>You should define environment variable DDPLOTSTYLEPATHS to get plot styles in this combo box.</source>
      <translation>要在此列表中显示打印样式，请定义环境变量 DDPLOTSTYLEPATHS。</translation>
    </message>
    <message>
      <source>inches</source>
      <translation>英寸</translation>
    </message>
    <message>
      <source>mm</source>
      <translation>毫米</translation>
    </message>
    <message>
      <source>pixels</source>
      <translation>像素</translation>
    </message>
    <message>
      <source>unit</source>
      <translation>单位</translation>
    </message>
  </context>
  <context>
    <name>QFileSystemModel</name>
    <message>
      <source>Size</source>
      <translation>大小</translation>
    </message>
  </context>
  <context>
    <name>QObject</name>
    <message>
      <source> (%1 x %2 %3)</source>
      <translation> (%1 x %2 %3)</translation>
    </message>
    <message>
      <source>C5E (163 x 229 mm)</source>
      <translation>C5E 信封 (163 x 229 毫米)</translation>
    </message>
    <message>
      <source>Command-line switch /ld loading :</source>
      <translation>正在加载命令行参数 /ld 指定的模块：</translation>
    </message>
    <message>
      <source>DLE (110 x 220 mm)</source>
      <translation>DLE 信封 (110 x 220 毫米)</translation>
    </message>
    <message>
      <source>Executive (7.5 x 10 inches, 191 x 254 mm)</source>
      <translation>Executive (7.5 x 10 英寸, 191 x 254 毫米)</translation>
    </message>
    <message>
      <source>Folio (210 x 330 mm)</source>
      <translation>Folio (210 x 330 毫米)</translation>
    </message>
    <message>
      <source>ISO A0 (841 x 1189 mm)</source>
      <translation>ISO A0 (841 x 1189 毫米)</translation>
    </message>
    <message>
      <source>ISO A1 (594 x 841 mm)</source>
      <translation>ISO A1 (594 x 841 毫米)</translation>
    </message>
    <message>
      <source>ISO A2 (420 x 594 mm)</source>
      <translation>ISO A2 (420 x 594 毫米)</translation>
    </message>
    <message>
      <source>ISO A3 (297 x 420 mm)</source>
      <translation>ISO A3 (297 x 420 毫米)</translation>
    </message>
    <message>
      <source>ISO A4 (210 x 297 mm)</source>
      <translation>ISO A4 (210 x 297 毫米)</translation>
    </message>
    <message>
      <source>ISO A5 (148 x 210 mm)</source>
      <translation>ISO A5 (148 x 210 毫米)</translation>
    </message>
    <message>
      <source>ISO A6 (105 x 148 mm)</source>
      <translation>ISO A6 (105 x 148 毫米)</translation>
    </message>
    <message>
      <source>ISO A7 (74 x 105 mm)</source>
      <translation>ISO A7 (74 x 105 毫米)</translation>
    </message>
    <message>
      <source>ISO A8 (52 x 74 mm)</source>
      <translation>ISO A8 (52 x 74 毫米)</translation>
    </message>
    <message>
      <source>ISO A9 (37 x 52 mm)</source>
      <translation>ISO A9 (37 x 52 毫米)</translation>
    </message>
    <message>
      <source>ISO B0 (1000 x 1414 mm)</source>
      <translation>ISO B0 (1000 x 1414 毫米)</translation>
    </message>
    <message>
      <source>ISO B1 (707 x 1000 mm)</source>
      <translation>ISO B1 (707 x 1000 毫米)</translation>
    </message>
    <message>
      <source>ISO B10 (31 x 44 mm)</source>
      <translation>ISO B10 (31 x 44 毫米)</translation>
    </message>
    <message>
      <source>ISO B2 (500 x 707 mm)</source>
      <translation>ISO B2 (500 x 707 毫米)</translation>
    </message>
    <message>
      <source>ISO B3 (353 x 500 mm)</source>
      <translation>ISO B3 (353 x 500 毫米)</translation>
    </message>
    <message>
      <source>ISO B4 (250 x 353 mm)</source>
      <translation>ISO B4 (250 x 353 毫米)</translation>
    </message>
    <message>
      <source>ISO B5 (176 x 250 mm)</source>
      <translation>ISO B5 (176 x 250 毫米)</translation>
    </message>
    <message>
      <source>ISO B6 (125 x 176 mm)</source>
      <translation>ISO B6 (125 x 176 毫米)</translation>
    </message>
    <message>
      <source>ISO B7 (88 x 125 mm)</source>
      <translation>ISO B7 (88 x 125 毫米)</translation>
    </message>
    <message>
      <source>ISO B8 (62 x 88 mm)</source>
      <translation>ISO B8 (62 x 88 毫米)</translation>
    </message>
    <message>
      <source>ISO B9 (44 x 62 mm)</source>
      <translation>ISO B9 (44 x 62 毫米)</translation>
    </message>
    <message>
      <source>Ledger (432 x 279 mm)</source>
      <translation>Ledger (432 x 279 毫米)</translation>
    </message>
    <message>
      <source>Legal (8.5 x 14 inches, 216 x 356 mm)</source>
      <translation>Legal (8.5 x 14 英寸, 216 x 356 毫米)</translation>
    </message>
    <message>
      <source>Letter (8.5 x 11 inches, 216 x 279 mm)</source>
      <translation>Letter (8.5 x 11 英寸, 216 x 279 毫米)</translation>
    </message>
    <message>
      <source>Tabloid (279 x 432 mm)</source>
      <translation>Tabloid (279 x 432 毫米)</translation>
    </message>
    <message>
      <source>US Common #10 Envelope (105 x 241 mm)</source>
      <translation>美国 10 号信封 (105 x 241 毫米)</translation>
    </message>
    <message>
      <source>User defined size</source>
      <translation>自定义尺寸</translation>
    </message>
  </context>
  <context>
    <name>WfAutoTestDialog</name>
    <message>
      <source>×</source>
      <translation>×</translation>
    </message>
    <message>
      <source>√</source>
      <translation>√</translation>
    </message>
  </context>
  <context>
    <name>WfAutoUpdater</name>
    <message>
      <source>auto update: create log file failed.</source>
      <translation>自动更新：无法创建日志文件。</translation>
    </message>
  </context>
  <context>
    <name>WfCommandTr</name>
    <message>
      <source>  %ls was loaded.</source>
      <translation>  %ls 已加载。</translation>
    </message>
    <message>
      <source>  The next variables were restored to default values:</source>
      <translation>  以下变量已恢复为默认值：</translation>
    </message>
    <message>
      <source> (Entry point is missing)</source>
      <translation>（缺少入口点）</translation>
    </message>
    <message>
      <source>** Cannot set a visual style in paper space **</source>
      <translation>** 不能在图纸空间中设置视觉样式 **</translation>
    </message>
    <message>
      <source>*Invalid selection*
Expects a point or</source>
      <translation>*选择无效*
需要点或</translation>
    </message>
    <message>
      <source>An empty application path to load.</source>
      <translation>要加载的应用程序路径为空。</translation>
    </message>
    <message>
      <source>Application file "%ls" was not found</source>
      <translation>找不到应用程序文件"%ls"</translation>
    </message>
    <message>
      <source>Cannot find view "%1".</source>
      <translation>找不到视图"%1"。</translation>
    </message>
    <message>
      <source>Clipboard is Empty.</source>
      <translation>剪贴板为空。</translation>
    </message>
    <message>
      <source>Current file format: %1 %2 Drawing</source>
      <translation>当前文件格式：%1 %2 图纸</translation>
    </message>
    <message>
      <source>Default Database Created.</source>
      <translation>已创建默认图纸。</translation>
    </message>
    <message>
      <source>Do you want to create drawing from scratch [Yes/No]&lt;Yes&gt;</source>
      <translation>是否创建空白图纸 [是(Yes)/否(No)]&lt;Yes&gt;</translation>
    </message>
    <message>
      <source>Enter %1 state[Yes/No]&lt;%2&gt;</source>
      <translation>输入%1的状态[Yes/No]&lt;%2&gt;</translation>
    </message>
    <message>
      <source>Enter CUI file name</source>
      <translation>输入 CUI 文件名</translation>
    </message>
    <message>
      <source>Enter a scale factor (nX)</source>
      <translation>输入比例因子 (nX)</translation>
    </message>
    <message>
      <source>Enter a visual style name or [?]</source>
      <translation>输入视觉样式名称或 [?]</translation>
    </message>
    <message>
      <source>Enter an option [%1]&lt;%2&gt;</source>
      <translation>输入选项 [%1]&lt;%2&gt;</translation>
    </message>
    <message>
      <source>Enter an option [?/Delete/Orthographic/Restore/Save/sEttings/Window]</source>
      <translation>输入选项 [?/删除(Delete)/正交(Orthographic)/恢复(Restore)/保存(Save)/设置(sEttings)/窗口(Window)]</translation>
    </message>
    <message>
      <source>Enter an option [Background/Categorize/Layer snapshot/live Section/Ucs/Visual style]</source>
      <translation>输入选项 [背景(Background)/分类(Categorize)/图层快照(Layer)/活动截面(Section)/Ucs/视觉样式(Visual)]</translation>
    </message>
    <message>
      <source>Enter an option [Save/Delete] &lt;Cancel&gt;</source>
      <translation>输入选项 [保存(Save)/删除(Delete)] &lt;Cancel&gt;</translation>
    </message>
    <message>
      <source>Enter an option [Top/Bottom/Front/BAck/Left/Right]&lt;Top&gt;</source>
      <translation>输入选项 [俯视(Top)/仰视(Bottom)/前视(Front)/后视(BAck)/左视(Left)/右视(Right)]&lt;Top&gt;</translation>
    </message>
    <message>
      <source>Enter category name or * for none, or [?]: &lt;"%1"&gt;</source>
      <translation>输入分类名称，* 表示无，或 [?]: &lt;"%1"&gt;</translation>
    </message>
    <message>
      <source>Enter custom group name to unload [%1]</source>
      <translation>输入要卸载的自定义组名称 [%1]</translation>
    </message>
    <message>
      <source>Enter file format [%1/%2] &lt;%3&gt;</source>
      <translation>输入文件格式 [%1/%2] &lt;%3&gt;</translation>
    </message>
    <message>
      <source>Enter file name to export</source>
      <translation>输入要导出的文件名</translation>
    </message>
    <message>
      <source>Enter file name to import</source>
      <translation>输入要导入的文件名</translation>
    </message>
    <message>
      <source>Enter layout name</source>
      <translation>输入布局名称</translation>
    </message>
    <message>
      <source>Enter name file to import</source>
      <translation>输入要导入的文件名</translation>
    </message>
    <message>
      <source>Enter name of application to load</source>
      <translation>输入要加载的应用程序名称</translation>
    </message>
    <message>
      <source>Enter name of drawing to open</source>
      <translation>输入要打开的图纸名称</translation>
    </message>
    <message>
      <source>Enter name of drawing to recover</source>
      <translation>输入要恢复的图纸名称</translation>
    </message>
    <message>
      <source>Enter name of script to execute</source>
      <translation>输入要执行的脚本名称</translation>
    </message>
    <message>
      <source>Enter number of actions or [All/Last] &lt;1&gt;</source>
      <translation>输入操作的数目或 [全部(All)/上一个(Last)] &lt;1&gt;</translation>
    </message>
    <message>
      <source>Enter osmode name[%1]&lt;%2&gt;</source>
      <translation>输入捕捉模式名称[%1]&lt;%2&gt;</translation>
    </message>
    <message>
      <source>Enter settings for new from scratch [Emperial/Metric]&lt;%1&gt;</source>
      <translation>输入新图纸的单位 [英制(Emperial)/公制(Metric)]&lt;%1&gt;</translation>
    </message>
    <message>
      <source>Enter template file name</source>
      <translation>输入样板文件名</translation>
    </message>
    <message>
      <source>Enter template file name &lt;%1&gt;</source>
      <translation>输入样板文件名 &lt;%1&gt;</translation>
    </message>
    <message>
      <source>Enter view name to Categorize or [?]</source>
      <translation>输入要分类的视图名称或 [?]</translation>
    </message>
    <message>
      <source>Enter view name to edit Layer State or [?]:</source>
      <translation>输入要编辑图层状态的视图名称或 [?]:</translation>
    </message>
    <message>
      <source>Enter view name to restore</source>
      <translation>输入要恢复的视图名称</translation>
    </message>
    <message>
      <source>Enter view name to save</source>
      <translation>输入要保存的视图名称</translation>
    </message>
    <message>
      <source>Enter view name(s) to delete:</source>
      <translation>输入要删除的视图名称:</translation>
    </message>
    <message>
      <source>Enter view name(s) to list &lt;*&gt;</source>
      <translation>输入要列出的视图名称 &lt;*&gt;</translation>
    </message>
    <message>
      <source>Enter window title</source>
      <translation>输入窗口标题</translation>
    </message>
    <message>
      <source>Error Auditing Database...</source>
      <translation>核查图纸时出错...</translation>
    </message>
    <message>
      <source>Error Recovering Database...</source>
      <translation>恢复图纸时出错...</translation>
    </message>
    <message>
      <source>Error: Unknow filter to export.</source>
      <translation>错误：没有与该文件名对应的导出格式。</translation>
    </message>
    <message>
      <source>Everything has been redone</source>
      <translation>已全部重做</translation>
    </message>
    <message>
      <source>Everything has been undone</source>
      <translation>已全部撤销</translation>
    </message>
    <message>
      <source>File "%1" is not accessible to write</source>
      <translation>无法写入文件"%1"</translation>
    </message>
    <message>
      <source>File "%1" was not found</source>
      <translation>找不到文件“%1”</translation>
    </message>
    <message>
      <source>First polygon point:</source>
      <translation>多边形的第一个点:</translation>
    </message>
    <message>
      <source>Fix any errors detected? [Yes/No] &lt;No&gt;</source>
      <translation>是否修复检测到的错误？[是(Yes)/否(No)] &lt;No&gt;</translation>
    </message>
    <message>
      <source>Folder with templates was not found.
Enter in this console, each word followed by Enter :
  "tdtemplatepaths", then "dialog", to set path of folder with your templates
  "startup", then "false", to restore working command "new" via templates
</source>
      <translation>找不到模板文件夹。
请在命令行中输入，每个词后按回车：
  "tdtemplatepaths"，再输入 "dialog"：设置模板文件夹的路径
  "startup"，再输入 "false"：恢复通过模板执行"new"命令
</translation>
    </message>
    <message>
      <source>Invalid option keyword.</source>
      <translation>选项关键字无效。</translation>
    </message>
    <message>
      <source>Invalid point, polygon segments cannot intersect.</source>
      <translation>点无效，多边形的边不能相交。</translation>
    </message>
    <message>
      <source>Loading Startup Suite :</source>
      <translation>正在加载启动组：</translation>
    </message>
    <message>
      <source>Loading of "%ls" was failed%ls.</source>
      <translation>加载"%ls"失败%ls。</translation>
    </message>
    <message>
      <source>No matching view names found.</source>
      <translation>找不到匹配的视图名称。</translation>
    </message>
    <message>
      <source>No matching views found.</source>
      <translation>找不到匹配的视图。</translation>
    </message>
    <message>
      <source>Not Yet Implemented</source>
      <translation>尚未实现</translation>
    </message>
    <message>
      <source>Nothing to redo</source>
      <translation>没有可重做的操作</translation>
    </message>
    <message>
      <source>Nothing to undo</source>
      <translation>没有可撤销的操作</translation>
    </message>
    <message>
      <source>Press ESC or ENTER to exit</source>
      <translation>按 Esc 或 Enter 键退出</translation>
    </message>
    <message>
      <source>Press and hold the CTRL key to select a set of subobjects to manipulate.</source>
      <translation>按住 CTRL 键可选择一组子对象进行操作。</translation>
    </message>
    <message>
      <source>Rendering: Mode is not supported by current device.</source>
      <translation>渲染：当前设备不支持此模式。</translation>
    </message>
    <message>
      <source>Requires a distance, numberX, or option keyword.</source>
      <translation>需要距离、nX 形式的比例或选项关键字。</translation>
    </message>
    <message>
      <source>Requires an integer between 1 and 32767.</source>
      <translation>需要 1 到 32767 之间的整数。</translation>
    </message>
    <message>
      <source>Save Drawing As</source>
      <translation>图纸另存为</translation>
    </message>
    <message>
      <source>Save current UCS with named views?[Yes/No]&lt;%1&gt;</source>
      <translation>是否随命名视图保存当前 UCS？[是(Yes)/否(No)]&lt;%1&gt;</translation>
    </message>
    <message>
      <source>Save drawing as &lt;%1&gt;</source>
      <translation>图纸另存为 &lt;%1&gt;</translation>
    </message>
    <message>
      <source>Saved views:</source>
      <translation>已保存的视图:</translation>
    </message>
    <message>
      <source>Select Application File</source>
      <translation>选择应用程序文件</translation>
    </message>
    <message>
      <source>Select Customization File</source>
      <translation>选择自定义文件</translation>
    </message>
    <message>
      <source>Select File</source>
      <translation>选择文件</translation>
    </message>
    <message>
      <source>Select File to export</source>
      <translation>选择要导出的文件</translation>
    </message>
    <message>
      <source>Select File to import</source>
      <translation>选择要导入的文件</translation>
    </message>
    <message>
      <source>Select Script File</source>
      <translation>选择脚本文件</translation>
    </message>
    <message>
      <source>Select objects</source>
      <translation>选择对象</translation>
    </message>
    <message>
      <source>Select objects to stretch by crossing-window or crossing-polygon...</source>
      <translation>以交叉窗口或交叉多边形选择要拉伸的对象...</translation>
    </message>
    <message>
      <source>Select objects:</source>
      <translation>选择对象:</translation>
    </message>
    <message>
      <source>Select template</source>
      <translation>选择样板</translation>
    </message>
    <message>
      <source>Specify base point</source>
      <translation>指定基点</translation>
    </message>
    <message>
      <source>Specify base point to scale</source>
      <translation>指定缩放基点</translation>
    </message>
    <message>
      <source>Specify corner of window, enter a scale factor (nX), or
[All/Center/Dynamic/Extents/Previous/Scale/Window/Object]&lt;real time&gt;</source>
      <translation>指定窗口的角点，输入比例因子 (nX)，或者
[全部(All)/中心(Center)/动态(Dynamic)/范围(Extents)/上一个(Previous)/比例(Scale)/窗口(Window)/对象(Object)]&lt;实时&gt;</translation>
    </message>
    <message>
      <source>Specify endpoint of line:</source>
      <translation>指定直线的端点:</translation>
    </message>
    <message>
      <source>Specify first corner</source>
      <translation>指定第一个角点</translation>
    </message>
    <message>
      <source>Specify first corner:</source>
      <translation>指定第一个角点:</translation>
    </message>
    <message>
      <source>Specify first fence point:</source>
      <translation>指定第一个栏选点:</translation>
    </message>
    <message>
      <source>Specify next fence point:</source>
      <translation>指定下一个栏选点:</translation>
    </message>
    <message>
      <source>Specify opposite corner</source>
      <translation>指定对角点</translation>
    </message>
    <message>
      <source>Specify opposite corner:</source>
      <translation>指定对角点:</translation>
    </message>
    <message>
      <source>Specify point</source>
      <translation>指定点</translation>
    </message>
    <message>
      <source>Specify second point</source>
      <translation>指定第二个点</translation>
    </message>
    <message>
      <source>The "%1" visual style does not exist.</source>
      <translation>视觉样式"%1"不存在。</translation>
    </message>
    <message>
      <source>There is no loaded custom group data</source>
      <translation>没有已加载的自定义组</translation>
    </message>
    <message>
      <source>There is no matched custom group to unload</source>
      <translation>没有匹配的自定义组可卸载</translation>
    </message>
    <message>
      <source>There is no supported formats for export.</source>
      <translation>没有可用的导出格式。</translation>
    </message>
    <message>
      <source>UCSVIEW = 1  UCS will be saved with view</source>
      <translation>UCSVIEW = 1  UCS 将随视图一起保存</translation>
    </message>
    <message>
      <source>View "%1" already exists. Replace it? &lt;N&gt;</source>
      <translation>视图"%1"已存在。是否替换？&lt;N&gt;</translation>
    </message>
    <message>
      <source>View name                        Space</source>
      <translation>视图名称                         空间</translation>
    </message>
    <message>
      <source>Window with title "%1" was not found.</source>
      <translation>找不到标题为"%1"的窗口。</translation>
    </message>
  </context>
  <context>
    <name>WfDiffTr</name>
    <message>
      <source>ByBlock</source>
      <translation>随块</translation>
    </message>
    <message>
      <source>ByColor</source>
      <translation>随颜色</translation>
    </message>
    <message>
      <source>ByLayer</source>
      <translation>随层</translation>
    </message>
    <message>
      <source>JIS</source>
      <translation>JIS</translation>
    </message>
    <message>
      <source>OLE</source>
      <translation>OLE</translation>
    </message>
  </context>
  <context>
    <name>WfEntityDiffProperties</name>
    <message>
      <source>X</source>
      <translation>X</translation>
    </message>
    <message>
      <source>Y</source>
      <translation>Y</translation>
    </message>
    <message>
      <source>Z</source>
      <translation>Z</translation>
    </message>
  </context>
  <context>
    <name>WfPropertyTr</name>
    <message>
      <source>%1 mm</source>
      <translation>%1 mm</translation>
    </message>
    <message>
      <source>%ls - Create New Drawing from Scratch</source>
      <translation>%ls - 从头创建新图纸</translation>
    </message>
    <message>
      <source>%ls - Load / Unload Applications</source>
      <translation>%ls - 加载/卸载应用程序</translation>
    </message>
    <message>
      <source>%ls - Startup Suite</source>
      <translation>%ls - 启动组</translation>
    </message>
    <message>
      <source>%ls Error</source>
      <translation>%ls 错误</translation>
    </message>
    <message>
      <source>OK</source>
      <translation>确定</translation>
    </message>
    <message>
      <source>The following application is already present in the Startup Suite:
 %ls</source>
      <translation>启动组中已有以下应用程序：
 %ls</translation>
    </message>
  </context>
  <context>
    <name>ads::CDockAreaTitleBar</name>
    <message>
      <source>Close Active Tab</source>
      <translation>关闭当前面板</translation>
    </message>
    <message>
      <source>Close Group</source>
      <translation>关闭该组面板</translation>
    </message>
    <message>
      <source>Close Other Groups</source>
      <translation>关闭其他组面板</translation>
    </message>
    <message>
      <source>Detach Group</source>
      <translation>浮动该组面板</translation>
    </message>
    <message>
      <source>List All Tabs</source>
      <translation>列出所有面板</translation>
    </message>
  </context>
  <context>
    <name>ads::CDockWidgetTab</name>
    <message>
      <source>Close</source>
      <translation>关闭</translation>
    </message>
    <message>
      <source>Close Others</source>
      <translation>关闭其他</translation>
    </message>
    <message>
      <source>Close Tab</source>
      <translation>关闭面板</translation>
    </message>
    <message>
      <source>Detach</source>
      <translation>浮动</translation>
    </message>
  </context>
</TS>
