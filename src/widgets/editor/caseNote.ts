const listDebris = ['<', '/ol>', '/ul>']

function parse(html: string): HTMLElement {
  return new DOMParser().parseFromString(html, 'text/html').body
}

/** Takes out the torn-off ends of tags that older records hold as text in their lists. */
export function healListTailDebris(html: string): string {
  if (!html.includes('<')) return html
  const body = parse(html)
  for (const part of body.querySelectorAll('ol, ul, ol > li, ul > li')) {
    for (const node of Array.from(part.childNodes)) {
      if (node.nodeType === Node.TEXT_NODE && listDebris.includes(node.textContent?.trim() ?? '')) node.remove()
    }
  }
  return body.innerHTML
}

/** Adds a mention at the end of a note: in its last line where there is one. */
export function appendMentionHTML(html: string, mention: string): string {
  const body = parse(html)
  const last = body.lastElementChild
  const line = last?.matches('ol, ul') ? last.lastElementChild : last?.matches('p') ? last : undefined
  const place = line ?? body
  place.insertAdjacentHTML('beforeend', mention)
  return body.innerHTML
}

/** A note as it is read where it belongs: without the mention of that very reminder ("@7") or case ("#7"). */
export function withoutMention(html: string | undefined, place: string): string {
  if (!html?.includes('mention')) return html ?? ''
  const body = parse(html)
  for (const mention of body.querySelectorAll<HTMLElement>('span.mention')) {
    // Older mentions name no kind.
    const { id = '', denotationChar = place[0] } = mention.dataset
    if (denotationChar + id === place) mention.remove()
  }
  for (const line of body.querySelectorAll('p')) {
    const isEmpty = !line.textContent?.trim() && !line.querySelector(':not(br), br ~ br')
    if (isEmpty) line.remove()
  }
  return body.innerHTML
}
