/** The figures that fill with water, drawn in a square of 100 by 100. A record names one by its number, "1" to "6". */
export interface WaterFigure {
  name: string
  /** closed shapes that lie over one another: what they cover together is the figure */
  shape: string
  /** height of the eyes */
  face: number
}

const oval = (x: number, y: number, rx: number, ry = rx) =>
  `M${x - rx} ${y}a${rx} ${ry} 0 1 1 ${2 * rx} 0a${rx} ${ry} 0 1 1 ${-2 * rx} 0z`

export const waterFigures: Record<string, WaterFigure> = {
  '1': { name: '水滴', face: 62, shape: 'M53.5 8Q50 3 46.5 8C36 25 18 42 18 62a32 32 0 0 0 64 0C82 42 64 25 53.5 8z' },
  '2': { name: '水杯', face: 52, shape: 'M22 6h56q7 0 6 7l-8 74q-1 8-9 8H33q-8 0-9-8l-8-74q-1-7 6-7z' },
  '3': { name: '小熊', face: 56, shape: oval(23, 25, 15) + oval(77, 25, 15) + oval(50, 57, 41, 38) },
  '4': { name: '小猫', face: 58, shape: `M12 52l3-37q1-9 9-4l26 17L76 11q8-5 9 4l3 37z${oval(50, 60, 41, 35)}` },
  '5': { name: '小兔', face: 66, shape: oval(33, 28, 11, 24) + oval(67, 28, 11, 24) + oval(50, 66, 35, 29) },
  '6': { name: '云朵', face: 62, shape: `${oval(25, 63, 21)}${oval(48, 44, 27)}${oval(74, 61, 23)}M25 61h49v23H25z` },
}

/** Any other number, and none, stands for the first. */
export const figureOf = (avatar: string): WaterFigure => waterFigures[avatar] ?? waterFigures['1']!
