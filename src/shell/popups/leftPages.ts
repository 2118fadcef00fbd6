/**
 * Pages whose form was being saved when its user left, by their paths: whether something there is still unsaved. The frame
 * keeps them for him.
 */
export const leftPages = new Map<string, () => boolean>()
