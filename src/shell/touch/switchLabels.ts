/**
 * The kit's switch is no form field, so the label around it does nothing for it. People tap the words, which are many
 * times as large: the tap is handed on.
 */
export function labelSwitches(): void {
  window.addEventListener('click', ({ target }) => {
    const label = target instanceof Element ? target.closest('label') : null
    const control = label?.querySelector<HTMLElement>('.van-switch')
    if (control && !label!.control && !control.contains(target as Element)) control.click()
  })
}
