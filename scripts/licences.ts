import fs from 'node:fs'
import type { Plugin } from 'vite'

const fileName = 'static/licences.md'
const sets = 'node_modules/@iconify-json'

const mit = (owner: string) => `MIT License

Copyright (c) ${owner}

Permission is hereby granted, free of charge, to any person obtaining a copy of this software and associated documentation files (the "Software"), to deal in the Software without restriction, including without limitation the rights to use, copy, modify, merge, publish, distribute, sublicense, and/or sell copies of the Software, and to permit persons to whom the Software is furnished to do so, subject to the following conditions:

The above copyright notice and this permission notice shall be included in all copies or substantial portions of the Software.

THE SOFTWARE IS PROVIDED "AS IS", WITHOUT WARRANTY OF ANY KIND, EXPRESS OR IMPLIED, INCLUDING BUT NOT LIMITED TO THE WARRANTIES OF MERCHANTABILITY, FITNESS FOR A PARTICULAR PURPOSE AND NONINFRINGEMENT. IN NO EVENT SHALL THE AUTHORS OR COPYRIGHT HOLDERS BE LIABLE FOR ANY CLAIM, DAMAGES OR OTHER LIABILITY, WHETHER IN AN ACTION OF CONTRACT, TORT OR OTHERWISE, ARISING FROM, OUT OF OR IN CONNECTION WITH THE SOFTWARE OR THE USE OR OTHER DEALINGS IN THE SOFTWARE.`

/** The packages of the icon sets name their licence, but have no file with its text. */
function licenceOf(set: string): string {
  const { name, author, license } = JSON.parse(fs.readFileSync(`${sets}/${set}/info.json`, 'utf8'))
  if (license.spdx !== 'MIT')
    throw new Error(`${set}: add the text of the licence ${license.spdx} to scripts/licences.ts`)
  return `\n## ${name} (${license.spdx})\n\n${mit(author.name)}\n`
}

/** It lies compiled inside a package whose own licence is another one. The text stands under dompurify, which has it too. */
const barCodeReader = '\n## zxing-cpp (Apache-2.0)\n\nThe Apache License, Version 2.0, stands above under dompurify.\n'

/** Whoever hands out a release hands out the licences of the packages in it: they ask for that. */
export const licences: Plugin = {
  name: 'licences',
  apply: 'build',
  config: () => ({ build: { license: { fileName } } }),
  generateBundle: {
    order: 'post',
    handler(_options, bundle) {
      const file = bundle[fileName]
      if (file?.type !== 'asset') throw new Error(`${fileName} is missing`)
      file.source = String(file.source) + barCodeReader + fs.readdirSync(sets).map(licenceOf).join('')
    },
  },
}
