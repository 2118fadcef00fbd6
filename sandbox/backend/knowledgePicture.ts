/** The grounds on which entries of the knowledge base lie: light and deep. */
const grounds = [
  ['#fdf3e3', '#f3d9ae'],
  ['#eef7e4', '#cbe5b1'],
  ['#e9f4fb', '#bcdcf0'],
  ['#fceeea', '#f2c9bf'],
  ['#f4effb', '#d8c9ef'],
] as const

/** An entry's picture: its icon on a plate over a soft ground that is always the same for this icon. */
export function knowledgePicture(name: string, icon: string): string {
  const sum = [...name].reduce((total, letter) => total + letter.charCodeAt(0), 0)
  const [light, deep] = grounds[sum % grounds.length]!
  return (
    '<svg xmlns="http://www.w3.org/2000/svg" width="640" height="480" viewBox="0 0 64 48"><defs>' +
    `<linearGradient id="ground" x1="0" y1="0" x2="1" y2="1"><stop stop-color="${light}"/><stop offset="1" stop-color="${deep}"/></linearGradient>` +
    '<radialGradient id="shade"><stop stop-color="#5b4630" stop-opacity=".28"/><stop offset="1" stop-color="#5b4630" stop-opacity="0"/></radialGradient></defs>' +
    '<rect width="64" height="48" fill="url(#ground)"/><circle cx="54" cy="6" r="16" fill="#fff" opacity=".35"/>' +
    '<ellipse cx="32" cy="38" rx="19" ry="4" fill="url(#shade)"/><ellipse cx="32" cy="34" rx="18" ry="6" fill="#fff" opacity=".85"/>' +
    `<svg x="19" y="9" width="26" height="26" viewBox="0 0 32 32">${icon}</svg></svg>`
  )
}
