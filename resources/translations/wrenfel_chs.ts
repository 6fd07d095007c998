<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="zh_CN">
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
      <source>Error: %1</source>
      <translation>错误: %1</translation>
    </message>
    <message>
      <source>Invalid parameter value "%1" at "%2"</source>
      <translation>参数值"%1"无效，位于"%2"</translation>
    </message>
    <message>
      <source>Syntax error in file "%1" at "%2"</source>
      <translation>文件"%1"有语法错误，位于"%2"</translation>
    </message>
  </context>
  <context>
    <name>QObject</name>
    <message>
      <source>Command-line switch /ld loading :</source>
      <translation>正在加载命令行参数 /ld 指定的模块：</translation>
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
      <source>An empty application path to load.</source>
      <translation>要加载的应用程序路径为空。</translation>
    </message>
    <message>
      <source>Application file "%ls" was not found</source>
      <translation>找不到应用程序文件"%ls"</translation>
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
      <source>Error Auditing Database...</source>
      <translation>核查图纸时出错...</translation>
    </message>
    <message>
      <source>Error Recovering Database...</source>
      <translation>恢复图纸时出错...</translation>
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
      <source>Folder with templates was not found.
Enter in this console :
  "ddtemplatepaths dialog" to set path of folder with your templates
  "startup false" to restore working command "new" via templates
</source>
      <translation>找不到模板文件夹。
请在命令行中输入：
  "ddtemplatepaths dialog" 设置模板文件夹的路径
  "startup false" 恢复通过模板执行"new"命令
</translation>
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
      <source>Nothing to redo</source>
      <translation>没有可重做的操作</translation>
    </message>
    <message>
      <source>Nothing to undo</source>
      <translation>没有可撤销的操作</translation>
    </message>
    <message>
      <source>Rendering: Mode is not supported by current device.</source>
      <translation>渲染：当前设备不支持此模式。</translation>
    </message>
    <message>
      <source>Requires an integer between 1 and 32767.</source>
      <translation>需要 1 到 32767 之间的整数。</translation>
    </message>
    <message>
      <source>Select objects to stretch by crossing-window or crossing-polygon...</source>
      <translation>以交叉窗口或交叉多边形选择要拉伸的对象...</translation>
    </message>
    <message>
      <source>The "%1" visual style does not exist.</source>
      <translation>视觉样式"%1"不存在。</translation>
    </message>
  </context>
  <context>
    <name>WfPropertyTr</name>
    <message>
      <source>%1 mm</source>
      <translation>%1 mm</translation>
    </message>
  </context>
</TS>
