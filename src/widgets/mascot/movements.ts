/** What the mascot does, and how long it takes, in ms. Idle goes on for ever. */
export const movementLengths = { idle: 0, greet: 2000, record: 2500, taken: 2000, done: 2000 }
export type Movement = keyof typeof movementLengths
