import { computed, watch } from 'vue'
import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Drink } from '@/contract/drink.ts'
import type { Water } from './useWater.ts'
import type { WaterMember } from './waterMembers.ts'

/** A person whose card can be chosen in the settings. */
export interface SettingMember {
  member: WaterMember
  isSelect: boolean
  /** the user himself always has a card */
  locked: boolean
}

/** The water settings over the home screen, and the choice of members that they hand back. */
export function useWaterSheet(water: Water) {
  const { waterVisible } = water

  /** undefined while they aren't known: a choice among nobody would undo the one that is stored */
  const waterSettingMembers = computed<SettingMember[] | undefined>(() =>
    water.memberList.value?.map((member) => {
      const locked = isYes(member.isOneself)
      return { member, locked, isSelect: locked || water.chosen.value.some(({ id }) => sameId(id, member.id)) }
    }),
  )

  // Somebody may have been linked since the members were read, or they could not be: here that is told.
  watch(waterVisible, (isOpen) => isOpen && void water.getTakeUserList({}), { immediate: true })

  function saveWaterMembers(ids: readonly Id[]): void {
    if (!waterSettingMembers.value) return
    const wanted = waterSettingMembers.value.filter(
      ({ member, locked }) => locked || ids.some((id) => sameId(id, member.id)),
    )
    const isSame = wanted.length === water.chosen.value.length && wanted.every(({ isSelect }) => isSelect)
    if (!isSame) void water.confirmMember(wanted.map(({ member }) => member))
  }

  /** The settings were saved. */
  function refreshWater(changes: Partial<Drink>): void {
    waterVisible.value = false
    if (water.own.value) water.changeDrink({ ...water.own.value, ...changes })
    void water.SetWaterData({ isUnseen: true })
  }

  function cancelWater(): void {
    waterVisible.value = false
    // A save without an answer may have been stored all the same.
    void water.SetWaterData({ isUnseen: true })
  }

  return { waterVisible, waterSettingMembers, saveWaterMembers, refreshWater, cancelWater }
}
