/** Title of the newest entry in the release notes, a page of HTML: the first heading of its kind, without the tag in 【】. */
export function latestLogTitle(notes: string): string {
  const heading = /<h3(?:\s[^>]*)?>([\s\S]*?)<\/h3>/i.exec(notes)?.[1] ?? ''
  return heading
    .replace(/<[^>]*>/g, '')
    .trim()
    .replace(/^【[^】]*】/, '')
    .trim()
}
