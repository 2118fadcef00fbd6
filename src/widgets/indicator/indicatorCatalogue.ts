import { markRaw } from 'vue'
import type { Component } from 'vue'
import IconChart from '~icons/ph/chart-line-fill'
import IconDrop from '~icons/ph/drop-fill'
import IconFlag from '~icons/ph/flag'
import IconHeart from '~icons/ph/heart'
import IconHeartbeat from '~icons/ph/heartbeat-fill'
import IconLightning from '~icons/ph/lightning-fill'
import IconThermometer from '~icons/ph/thermometer-fill'
import type { QualitativeType } from '@/contract/qualitative.ts'

/** What screens show of a kind of indicator. */
export interface IndicatorKind<Colour = string> {
  icon: Component
  fontColor: Colour
  bgColor: Colour
  progressColor: Colour
  label: string
  unit: string
  desc: string
  /** what a goal of this kind is called */
  labelName?: string
  /** the preset template of this kind */
  qualitativeId?: number
  category?: QualitativeType
  normalRange?: { min: number; max: number }
  /** What living people have had in `unit`, and more: a number outside of it is a slip of the finger. */
  possibleRange?: { min: number; max: number }
}

type PresetKind = Exclude<QualitativeType, 'custom'>

/** By a template's `type`; a template without one is "custom". */
export const indicatorCatalogue: Record<PresetKind, IndicatorKind> & { custom: IndicatorKind<readonly string[]> } = {
  glucose: {
    icon: markRaw(IconDrop),
    fontColor: '#ff959c',
    bgColor: '#fff2f3',
    progressColor: '#ff7d85',
    label: '血糖',
    unit: 'mmol/L',
    desc: '空腹、餐后血糖监测',
    labelName: '降血糖',
    qualitativeId: 4,
    category: 'glucose',
    normalRange: { min: 3.9, max: 6.1 },
    possibleRange: { min: 0.1, max: 150 },
  },
  pressure: {
    icon: markRaw(IconHeart),
    fontColor: '#10b981',
    bgColor: '#e7f8f2',
    progressColor: '#10b981',
    label: '血压',
    unit: 'mmHg',
    desc: '收缩压、舒张压监测',
    labelName: '降血压',
    qualitativeId: 1,
    category: 'pressure',
    normalRange: { min: 90, max: 140 },
    possibleRange: { min: 10, max: 400 },
  },
  Bloodlipids: {
    icon: markRaw(IconLightning),
    fontColor: '#ffbd53',
    bgColor: '#fff0d7',
    progressColor: '#ffbd53',
    label: '血脂',
    unit: 'mmol/L',
    desc: '血脂变化趋势',
    labelName: '降血脂',
    qualitativeId: 2,
    category: 'Bloodlipids',
    possibleRange: { min: 0.01, max: 400 },
  },
  heartRate: {
    icon: markRaw(IconHeartbeat),
    fontColor: '#ea5757',
    bgColor: '#f7adad57',
    progressColor: '#e86c6c',
    label: '心率',
    unit: '次/分',
    desc: '心率变化趋势',
    labelName: '心率',
    category: 'heartRate',
    possibleRange: { min: 10, max: 500 },
  },
  weight: {
    icon: markRaw(IconChart),
    fontColor: '#4f46e5',
    bgColor: '#edecfc',
    progressColor: '#4f46e5',
    label: '体重',
    unit: 'kg',
    desc: 'BMI、体重变化趋势',
    labelName: '控制体重',
    qualitativeId: 3,
    category: 'weight',
    possibleRange: { min: 0.2, max: 650 },
  },
  bodyTemper: {
    icon: markRaw(IconThermometer),
    fontColor: '#f36944',
    bgColor: '#ffeae3',
    progressColor: '#f36944',
    label: '体温',
    unit: '℃',
    desc: '体温变化趋势',
    labelName: '体温',
    category: 'bodyTemper',
    possibleRange: { min: 10, max: 47 },
  },
  // Four colours in turn, by the template's place in a screen's list.
  custom: {
    icon: markRaw(IconFlag),
    fontColor: ['#db6a6f', '#91bdf7', '#263f79', '#418fde'],
    bgColor: ['#db6a702c', '#91bdf744', '#263f791a', '#d3e3fd33'],
    progressColor: ['#db6a70', '#91bdf7', '#263f79', '#d3e3fd'],
    label: '指标',
    unit: '',
    desc: '自定义指标',
  },
}

/** The kind of each preset template, by its id. An id outside of the list means "custom". */
export const presetIndicatorKinds = ['', 'pressure', 'Bloodlipids', 'weight', 'glucose'] as const

/** A kind in single colours: those of the place `slot` where it has several. A kind that nobody knows is "custom". */
export function indicatorKind(type: string | null | undefined, slot = 0): IndicatorKind & { type: QualitativeType } {
  const known = (Object.keys(indicatorCatalogue) as QualitativeType[]).find((kind) => kind === type) ?? 'custom'
  const kind: IndicatorKind<string | readonly string[]> = indicatorCatalogue[known]
  const one = (colour: string | readonly string[]) =>
    typeof colour === 'string' ? colour : (colour[slot % colour.length] ?? '')
  return {
    ...kind,
    type: known,
    fontColor: one(kind.fontColor),
    bgColor: one(kind.bgColor),
    progressColor: one(kind.progressColor),
  }
}
