const emptyParagraph = /<p>(?:\s|&nbsp;|<br\s*\/?>)*<\/p>/g
/** a paragraph's last character, when it is no punctuation, and the tags that follow it */
const openEnd = /([^>\s。！？；：，、….!?;:,])((?:<\/[^>]+>|\s)*?)(<\/(?:p|li)>)/g
const start = /^(?:\s*<(?:p|ul|ol|li)\b[^>]*>)*/
const namesTime = /\d[:：]\d{2}|[今昨前]天|早上|上午|中午|下午|晚上/

const textOf = (html: string) => html.replace(/<[^>]*>|&nbsp;|\s/g, '')

/**
 * Stands in for the language model that rewrites notes: it names the time and closes the sentences.
 * It adds no fact, and answers nothing when there is nothing to improve.
 */
export function polish(html: string, time: string): string {
  if (!textOf(html)) return ''
  const closed = html.replace(emptyParagraph, '').replace(openEnd, '$1$2。$3')
  const polished = namesTime.test(textOf(html)) ? closed : closed.replace(start, (tags) => `${tags}今天 ${time}，`)
  return polished === html ? '' : polished
}
