type Child = Node | string | false | null | undefined

/** An element with its properties and children: `element('button', { onclick }, '关闭')`. */
export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]> = {},
  ...children: Child[]
): HTMLElementTagNameMap[Tag] {
  const created = Object.assign(document.createElement(tag), properties)
  created.append(...children.filter((child) => child != null && child !== false))
  return created
}
