export const longestDescription = 140

/**
 * The description with a line for the chosen cause at its end ("有错别字：", to go on writing after), or without it. What
 * the user typed himself stays either way.
 */
export function withCause(text: string, cause: string): string {
  const longer = `${text}${text && !text.endsWith('\n') ? '\n' : ''}${cause}：\n`
  return longer.length > longestDescription ? text : longer
}

export function withoutCause(text: string, cause: string): string {
  const label = `${cause}：`
  const lines = text.split('\n')
  const at = lines.findIndex((line) => line.startsWith(label))
  if (at < 0) return text
  const rest = lines[at]!.slice(label.length)
  lines.splice(at, 1, ...(rest.trim() ? [rest] : []))
  return lines.join('\n')
}
