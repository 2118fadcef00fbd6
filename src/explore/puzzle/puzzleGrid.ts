import type { PuzzleRoom } from '@/contract/puzzle.ts'

export interface Piece {
  isLit: boolean
  /** size and place of the whole picture behind this piece, in CSS */
  size: string
  position: string
}

/** Where the picture begins so that the piece at this place of a row (or column) shows its own part. */
const part = (at: number, count: number) => (count > 1 ? `${(at / (count - 1)) * 100}%` : '0%')

/** A picture cut into pieces: as square as can be, filled and lit row by row. Cells at the end may stay empty. */
export function cutPuzzle(
  totalPieces: number,
  unlockedCount: number,
): { columns: number; rows: number; pieces: Piece[] } {
  const columns = Math.ceil(Math.sqrt(totalPieces))
  const rows = Math.ceil(totalPieces / columns)
  const pieces = Array.from({ length: totalPieces }, (_, at) => ({
    isLit: at < unlockedCount,
    size: `${columns * 100}% ${rows * 100}%`,
    position: `${part(at % columns, columns)} ${part(Math.floor(at / columns), rows)}`,
  }))
  return { columns, rows, pieces }
}

/** In per cent, not rounded; above 100 where more is lit than there is. */
export const progressOf = ({ recordCount = 0, totalCount }: PuzzleRoom): number =>
  totalCount ? (recordCount / totalCount) * 100 : 0
