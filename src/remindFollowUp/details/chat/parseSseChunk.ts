export interface ParsedEvents {
  /** what the complete events add to the answer */
  displayText: string
  /** one of them ends it */
  ended: boolean
  /** the beginning of an event whose end is still to come */
  rest: string
}

/** Server-sent events, separated by an empty line. "[DONE]" adds nothing and ends nothing. */
export function parseSseChunk(text: string): ParsedEvents {
  const events = text.split('\n\n')
  const rest = events.pop()!
  const parsed = events.filter((event) => event.trim()).map(parseEvent)
  return {
    displayText: parsed.map(({ type, data }) => (type === 'end' ? '' : wordsOf(data))).join(''),
    ended: parsed.some(({ type }) => type === 'end'),
    rest,
  }
}

function parseEvent(event: string): { type: string; data: string } {
  const lines = event.split('\n')
  const valuesOf = (name: string) =>
    lines.filter((line) => line.startsWith(name)).map((line) => line.slice(name.length))
  return {
    type: valuesOf('event:').at(-1)?.trim() ?? 'message',
    data: valuesOf('data:')
      .map((line) => line.replace(/^\s/, ''))
      .join('\n'),
  }
}

function wordsOf(data: string): string {
  if (!data || data === '[DONE]') return ''
  try {
    return String((JSON.parse(data) as { content?: unknown } | null)?.content ?? '')
  } catch {
    return data
  }
}
