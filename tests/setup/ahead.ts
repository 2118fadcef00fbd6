/*
 * Hands the lead that Vitest provides to the clock, on import.
 */
import { inject } from 'vitest'
import { setClockAhead } from './moment.ts'

setClockAhead(inject('clockLead'))
