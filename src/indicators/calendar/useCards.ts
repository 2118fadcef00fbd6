import { computed, onActivated, ref } from 'vue'
import { minute } from '@/shell/time/now.ts'
import { localStore } from '@/shell/state/storage.ts'
import { useFlags } from '../useFlags.ts'
import { indicatorCards } from './indicatorCards.ts'

/** A row of the card manager. */
export interface CardRow {
  key: string
  name: string
  visible: boolean
  /** it has its place above all indicators */
  locked: boolean
}

const fixedCards = [
  { key: 'medication', name: '用药记录' },
  { key: 'recheck', name: '复查复诊' },
  { key: 'water', name: '喝水记录' },
]

const storedList = (key: 'calCardOrderV2' | 'calCardHiddenV2'): string[] => {
  const list: unknown = localStore.readJson(key)
  return Array.isArray(list) ? list.map(String) : []
}

/** The cards below the month: which of them show, in the user's order, and the tracked indicators among them. */
export function useCards() {
  const order = ref<string[]>([])
  const hidden = ref<string[]>([])
  const flags = useFlags()

  onActivated(() => {
    order.value = storedList('calCardOrderV2').filter((key) => !key.includes(','))
    hidden.value = storedList('calCardHiddenV2')
    for (const older of ['calCardOrder', 'calCardHidden', 'dataList'] as const) localStore.remove(older)
  })

  const isVisible = (key: string) => !hidden.value.includes(key)
  const cards = computed(() => indicatorCards(flags.data ?? [], order.value, minute.value))
  const shownCards = computed(() => cards.value.filter(({ key }) => isVisible(key)))

  const manageCards = computed<CardRow[]>(() => [
    ...fixedCards.map((card) => ({ ...card, visible: isVisible(card.key), locked: true })),
    ...cards.value.map(({ key, name }) => ({
      key,
      name: name || '自定义指标',
      visible: isVisible(key),
      locked: false,
    })),
  ])

  function keepOrder(keys: string[]): void {
    order.value = keys
    localStore.writeJson('calCardOrderV2', keys)
  }

  function handleSaveCards(rows: readonly CardRow[]): void {
    hidden.value = rows.filter(({ visible }) => !visible).map(({ key }) => key)
    localStore.writeJson('calCardHiddenV2', hidden.value)
    keepOrder(rows.filter(({ locked }) => !locked).map(({ key }) => key))
  }

  /** Cards were dragged into this order. Those that don't show keep their places among them. */
  function onEnd(shown: readonly string[]): void {
    const moved = [...shown]
    keepOrder(cards.value.map(({ key }) => (isVisible(key) ? moved.shift()! : key)))
  }

  return { flags, shownCards, isVisible, manageCards, handleSaveCards, onEnd }
}
export type Cards = ReturnType<typeof useCards>
