/** What puzzles are made of: a mood in words, its colours, and what can be seen there. */
export interface KnownPuzzle {
  type: string
  /** upper and lower sky, far and near ground */
  colours: [string, string, string, string]
  /** pictures in the icon set: the large one in the middle, then those around it */
  icons: [string, string, string]
}

const moods: [type: string, colours: KnownPuzzle['colours'], scenes: string][] = [
  [
    '宁静',
    ['#cfe8f7', '#f5fbff', '#a8cfc4', '#6fa99b'],
    'lotus leaf-fluttering-in-wind duck; swan lotus full-moon; sailboat spiral-shell fish; full-moon star bat; teapot teacup-without-handle cherry-blossom',
  ],
  [
    '希望',
    ['#ffe1c4', '#fff7e6', '#f3c98b', '#d99a5b'],
    'sun-with-face bird seedling; sunflower honeybee lady-beetle; rainbow cloud balloon; seedling droplet sun',
  ],
  [
    '温暖',
    ['#ffd9d0', '#fff2ec', '#eeb29b', '#cf7f69'],
    'house-with-garden cat deciduous-tree; steaming-bowl chestnut fallen-leaf; tent star wood; teddy-bear red-heart rose',
  ],
  [
    '自由',
    ['#bfe0ff', '#eef8ff', '#9fd0a0', '#5f9f6c'],
    'kite cloud bird; sailboat sun spiral-shell; mountain eagle evergreen-tree; bicycle blossom deciduous-tree',
  ],
  [
    '勇气',
    ['#dcd3f5', '#f8f3ff', '#a99bd0', '#7464a8'],
    'snow-capped-mountain eagle evergreen-tree; mount-fuji cherry-blossom star; lion palm-tree sun; rocket star ringed-planet',
  ],
  [
    '喜悦',
    ['#ffe9a8', '#fffbe8', '#b9dd8c', '#7db45a'],
    'butterfly tulip blossom; balloon party-popper cloud; strawberry cherries honeybee; hatching-chick four-leaf-clover sun',
  ],
]

export const knownPuzzles: KnownPuzzle[] = moods.flatMap(([type, colours, scenes]) =>
  scenes.split('; ').map((scene) => ({ type, colours, icons: scene.split(' ') as KnownPuzzle['icons'] })),
)
