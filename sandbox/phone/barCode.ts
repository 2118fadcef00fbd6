/** Digits as bars and gaps, 7 modules each: the left half's first kind; the others are its inverse and its mirror. */
const odd = [
  '0001101',
  '0011001',
  '0010011',
  '0111101',
  '0100011',
  '0110001',
  '0101111',
  '0111011',
  '0110111',
  '0001011',
]
/** which kind each of the six left digits takes, by the first digit */
const parities = ['OOOOOO', 'OOEOEE', 'OOEEOE', 'OOEEEO', 'OEOOEE', 'OEEOOE', 'OEEEOO', 'OEOEOE', 'OEOEEO', 'OEEOEO']

const inverse = (bits: string) => bits.replace(/./g, (bit) => (bit === '1' ? '0' : '1'))
const mirror = (bits: string) => [...bits].reverse().join('')

/** The 95 modules of an EAN-13 code, "1" for a bar; nothing for a text that is none. */
export function ean13(code: string): string {
  if (!/^\d{13}$/.test(code)) return ''
  const [first = 0, ...digits] = [...code].map(Number)
  const left = digits
    .slice(0, 6)
    .map((digit, place) => (parities[first]![place] === 'O' ? odd[digit]! : mirror(inverse(odd[digit]!))))
  const right = digits.slice(6).map((digit) => inverse(odd[digit]!))
  return `101${left.join('')}01010${right.join('')}101`
}
