declare module 'vitest' {
  export interface ProvidedContext {
    /** how far the clock of this run is ahead of the machine's, in ms */
    clockLead: number
  }
}

/**
 * Every run of the tests begins at the same moment: what passes once does so at any hour and on any day. To look for what
 * goes wrong at another one, such as an evening or the end of a month: `TEST_MOMENT=2028-02-29T22:15 npm test`.
 */
export function startClock(): number {
  // The flows load the configuration again to build and to serve the application.
  const { TEST_MOMENT = '2027-03-10T10:20', CLOCK_LEAD } = process.env
  if (CLOCK_LEAD) return Number(CLOCK_LEAD)
  const lead = Date.parse(`${TEST_MOMENT}:00+08:00`) - Date.now()
  process.env.CLOCK_LEAD = String(lead)
  setClockAhead(lead)
  return lead
}

/** Sets the clock of this process or page ahead. It goes into pages as text, so it uses nothing from outside. */
export function setClockAhead(lead: number): void {
  const machine = Date
  const machineTime = machine.now
  const now = () => machineTime() + lead
  machine.now = now
  machine.prototype.constructor = globalThis.Date = new Proxy(machine, {
    construct: (target, given, made) => Reflect.construct(target, given.length ? given : [now()], made),
    apply: () => new machine(now()).toString(),
  })
}
