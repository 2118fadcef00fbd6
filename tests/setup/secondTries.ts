import type { Reporter, TestModule } from 'vitest/node'

/** Names the tests that passed only at their second try: a busy machine, or a weak test that wants mending. */
export class SecondTries implements Reporter {
  onTestRunEnd(modules: readonly TestModule[]): void {
    const tests = modules.flatMap(({ children }) => [...children.allTests()]).filter((test) => test.diagnostic()?.flaky)
    if (!tests.length) return
    console.log(`\n${tests.length} passed only at the second try:`)
    for (const test of tests) console.log(`  ${test.module.relativeModuleId} > ${test.fullName}`)
  }
}
