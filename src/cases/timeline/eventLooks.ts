import type { Component } from 'vue'
import IconRecheck from '~icons/ph/calendar-check'
import IconPhoto from '~icons/ph/image'
import IconNote from '~icons/ph/note'
import IconMed from '~icons/ph/pill'
import IconMetric from '~icons/ph/thermometer-simple'
import type { EventType } from './events.ts'

/** Sign and colour of each type of event. The colour marks; words stand beside it in ink. */
export const eventLooks: Record<EventType, { icon: Component; colour: string }> = {
  metric: { icon: IconMetric, colour: '#22a35a' },
  med: { icon: IconMed, colour: '#3b82f6' },
  note: { icon: IconNote, colour: '#f59e0b' },
  photo: { icon: IconPhoto, colour: '#8b5cf6' },
  recheck: { icon: IconRecheck, colour: '#f43f5e' },
}
