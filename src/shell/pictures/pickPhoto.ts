/** Lets the user choose a picture where no shell offers a camera. Call it from a tap. */
export function pickPhoto(onPicked: (picture: string) => void): void {
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = 'image/*'
  input.addEventListener('change', () => {
    const file = input.files?.[0]
    if (!file) return
    const reader = new FileReader()
    reader.addEventListener('load', () => onPicked(String(reader.result)))
    reader.readAsDataURL(file)
  })
  input.click()
}
