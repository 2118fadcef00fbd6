import { breathe } from '../screen/breathe.ts'

/**
 * Five years of readings are 20 MB of JSON. Read at once they would hold up the screen for seconds: they are read, parsed
 * and checked a piece at a time, and in between the screen takes touches.
 */
const piece = 1 << 20

/** The text of an answer. `text()` of the answer itself takes ten times as long for megabytes. */
export async function textOf(response: Response): Promise<string> {
  // Without a length it may be anything.
  const length = response.headers.get('Content-Length')
  if (length && Number(length) < piece / 8) return response.text()
  const body = await response.blob()
  const decoder = new TextDecoder()
  const texts: string[] = []
  for (let at = 0; at < body.size; at += piece)
    texts.push(decoder.decode(await body.slice(at, at + piece).arrayBuffer(), { stream: true }))
  return texts.join('') + decoder.decode()
}

/** JSON that is too much for one go. */
export const isLarge = (text: string): boolean => text.length > piece

const [quote, backslash, comma, brace, braceEnd, bracket, bracketEnd] = Array.from('"\\,{}[]', (sign) =>
  sign.charCodeAt(0),
)

/** Stands in place of the list that was read already. */
const mark = 'read'

/** The same as `JSON.parse`. A long list under "data" comes in pieces. */
export async function parseLarge(text: string): Promise<unknown> {
  const key = '"data":['
  const start = text.indexOf(key) + key.length
  if (start < key.length) return JSON.parse(text)
  const pieces: unknown[][] = []
  let from = start
  let depth = 0
  for (let at = start; at < text.length; at++) {
    const sign = text.charCodeAt(at)
    if (sign === quote) {
      while (++at < text.length && text.charCodeAt(at) !== quote) if (text.charCodeAt(at) === backslash) at++
    } else if (sign === brace || sign === bracket) depth++
    else if (depth) depth -= Number(sign === braceEnd || sign === bracketEnd)
    else if (sign === bracketEnd || (sign === comma && at - from > piece)) {
      pieces.push(JSON.parse(`[${text.slice(from, at)}]`))
      from = at + 1
      await breathe()
      if (sign === comma) continue
      const reply = JSON.parse(`${text.slice(0, start)}"${mark}"${text.slice(at)}`) as { data?: unknown }
      // Another list of that name, deeper in the reply, is not worth the effort.
      if (!Array.isArray(reply.data) || reply.data[0] !== mark) break
      return Object.assign(reply, { data: pieces.flat() })
    }
  }
  return JSON.parse(text)
}

/** Puts a large answer through its check, a list record by record. */
export async function checkLarge(data: unknown, check: (data: unknown) => unknown): Promise<unknown> {
  await breathe()
  if (!Array.isArray(data) || !Array.isArray(check([]))) {
    const right = check(data)
    await breathe()
    return right
  }
  const checked: unknown[][] = []
  let begin = performance.now()
  for (const record of data) {
    checked.push(check([record]) as unknown[])
    if (performance.now() - begin < 20) continue
    await breathe()
    begin = performance.now()
  }
  // What draws it is work enough.
  await breathe()
  return checked.flat()
}
