/**
 * For whoever reads megabytes, and again only when he has to: the count grows with each change of these resources that this
 * application sends, and once more with its answer.
 *
 *     const before = changesSent('qualitative', 'case')
 */
export const changesSent = (...resources: string[]): number =>
  resources.reduce((sum, resource) => sum + (counts.get(resource) ?? 0), 0)

const counts = new Map<string, number>()

export function countChange(path: string): void {
  const resource = path.split('/')[1]!
  counts.set(resource, (counts.get(resource) ?? 0) + 1)
}
