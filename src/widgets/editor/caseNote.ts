const listDebris = ['<', '/ol>', '/ul>']

function parse(html: string): HTMLElement {
  return new DOMParser().parseFromString(html, 'text/html').body
}

/** Takes out the torn-off ends of tags that older records hold as text in their lists. */
export function healListTailDebris(html: string): string {
  if (!html.includes('<')) return html
  const body = parse(html)
  for (const part of body.querySelectorAll('ol, ul, :is(ol, ul) > li')) {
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
