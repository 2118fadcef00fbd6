import type { RouteLocationNormalized } from 'vue-router'

type Route = Pick<RouteLocationNormalized, 'path' | 'query' | 'matched'>

const isSearch = ({ path }: Route) => path === '/findSearch'
const isFormula = ({ path, query }: Route) => path === '/findDetail' && String(query.type) === '3'

/**
 * The search opens details, and the detail of a formula opens the search for one of its herbs. So that each slides in over
 * the other, and out again on the way back, their depths change as one of them is left: this is their leave guard.
 */
export function setDepths(to: Route, from: Route): void {
  const set = (route: Route, depth: number) => void (route.matched[0]!.meta.index = depth)
  const leavesSearch = isSearch(from)
  const [search, detail] = leavesSearch ? [from, to] : [to, from]
  if (leavesSearch && to.path !== '/findDetail') return set(from, 5)
  if (!isSearch(search) || !(leavesSearch || isFormula(from))) return

  const isForItsHerb = isFormula(detail) && String(search.query.type) === '1'
  set(search, isForItsHerb ? (leavesSearch ? 5 : 6) : 4)
  set(detail, isForItsHerb && leavesSearch ? 4 : 5)
}
