/** Something the mascot says. */
export interface MascotText {
  /** 0 daily, 1 a reminder was added, 3 all done, 4 fallback, 6 a tap on it, 7 a late dose, 8 the last late dose */
  type: number
  /** may hold "{username}" and "{relationName}" */
  content: string
}

export interface MascotEndpoints {
  'GET /remind/ip/writing': { data: MascotText[] }
}
