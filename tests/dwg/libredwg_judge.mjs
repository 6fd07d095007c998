// Says what LibreDWG finds in DWG files, as one line of JSON for each.
//     node libredwg_judge.mjs FILE...           errors, layers, and the entities of model space
//     node libredwg_judge.mjs --time FILE...    the milliseconds that reading takes

import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { LibreDwg } from '@mlightcad/libredwg-web'

const wasm = fileURLToPath(new URL('../node_modules/@mlightcad/libredwg-web/wasm/', import.meta.url))
const timing = process.argv[2] === '--time'

function describe(drawing) {
    const model = drawing.tables.BLOCK_RECORD.entries.find(block => /^\*model_space$/i.test(block.name))
    return {
        layers: drawing.tables.LAYER.entries.map(layer => layer.name),
        entities: model.entities.map(entity => ({
            handle: entity.handle,
            layer: entity.layer,
            start: entity.startPoint,
            center: entity.center,
            text: typeof entity.text === 'string' ? entity.text : undefined,
        })),
    }
}

for (const file of process.argv.slice(timing ? 3 : 2)) {
    const library = await LibreDwg.create(wasm) // one that has read a file fails on a later one
    library.FS.writeFile('judged.dwg', readFileSync(file))
    const start = performance.now()
    const { error, data } = library.dwg_read_file('judged.dwg')
    const milliseconds = performance.now() - start
    console.log(JSON.stringify({ file, error, ...(timing ? { milliseconds } : describe(library.convert(data))) }))
}
