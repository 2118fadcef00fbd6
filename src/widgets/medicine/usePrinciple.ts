import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { Id, Reply } from '@/contract/core.ts'
import { isSuccess } from '@/contract/core.ts'
import type { DrugDetail, InteractionPair } from '@/contract/remote.ts'
import { groupInteractions, interactionQuery, principleLines } from '@/domain/medicinePrinciple.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { findRecordPicture } from '../storage/recordPicture.ts'

/** A reminder or a medicine, as far as the principle sheet reads it. */
export interface ExplainedMedicine {
  id?: Id
  medicineName?: string
  image?: string
  /** address of its own picture; the sheet writes it too */
  customImg?: string
}

/** Reads the reminders whose medicines may interact; undefined: told centrally that this has failed. */
export type ReadTaken = () => Promise<readonly { medicineName?: string; isCutOff?: unknown }[] | undefined>

interface Options {
  /** the medicine on show; undefined while there is none */
  medicine: () => ExplainedMedicine | undefined
  readTaken: ReadTaken
  /** the interactions may be asked for */
  isPermission: () => boolean
}

/** The data of a successful reply. A refusal is told here, a failure has been told centrally: both give undefined. */
async function ask<Data>(request: Promise<Reply<Data>>): Promise<{ data: Data } | undefined> {
  try {
    const reply = await request
    if (isSuccess(reply)) return reply
    ToastError(reply.msg || '操作失败，请重试')
  } catch {
    // told centrally
  }
  return undefined
}

/** Loads how a medicine works, and with which others it interacts, once for each medicine that is shown. */
export function usePrinciple({ medicine, readTaken, isPermission }: Options) {
  const medicinePrincipleData = shallowRef<(Partial<DrugDetail> & { textList: { content: string }[] }) | undefined>()
  const interactList = shallowRef<InteractionPair[]>([])
  const isLoading = ref(false)
  const isInteractLoading = ref(false)
  /** The medicine that the state above belongs to. An answer about another one comes too late. */
  let current: ExplainedMedicine | undefined
  /** the next opening tries again */
  let hasFailed = false

  async function loadPicture(record: ExplainedMedicine): Promise<void> {
    if (!record.image || record.customImg || record.image.includes('medicine')) return
    const address = await findRecordPicture(record.image)
    if (address) reactive(record).customImg = address
  }

  async function queryEffect(record: ExplainedMedicine, name: string): Promise<void> {
    const reply = await ask($get('/remote/queryEffect', { name }))
    if (record !== current) return
    if (!reply) {
      hasFailed = true
      return
    }
    isLoading.value = false
    const textList = principleLines(reply.data?.result, name).map((content) => ({ content }))
    medicinePrincipleData.value = { ...reply.data, textList }
  }

  async function queryInteract(record: ExplainedMedicine, name: string): Promise<void> {
    const taken = await readTaken()
    if (record !== current) return
    const reply =
      taken && (await ask($post('/remote/interact', interactionQuery(name, taken)).then(({ data }) => data)))
    if (record !== current) return
    if (!reply) {
      hasFailed = true
      return
    }
    isInteractLoading.value = false
    interactList.value = [...(reply.data?.interactList ?? []), ...(reply.data?.jsonArray ?? [])]
  }

  function load(record: ExplainedMedicine): void {
    const { medicineName = '' } = record
    current = record
    hasFailed = false
    medicinePrincipleData.value = undefined
    interactList.value = []
    isLoading.value = isInteractLoading.value = true
    void loadPicture(record)
    void queryEffect(record, medicineName)
    if (isPermission()) void queryInteract(record, medicineName)
  }

  watch(medicine, (record) => record?.id && (record !== current || hasFailed) && load(record), { immediate: true })

  return {
    medicinePrincipleData,
    isLoading,
    isInteractLoading,
    interactions: computed(() => groupInteractions(interactList.value, medicine()?.medicineName ?? '')),
  }
}
