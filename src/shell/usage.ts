import { $post } from './http.ts'
import { localStore } from './storage.ts'

/** Counts and reports that nobody waits for. A failure shows the central toast and reaches nobody else. */
const ignore = () => {}

/** One use of a feature, named by a short label ("吃药打卡"). */
export function addRecord(recordName: string): void {
  $post('/user/addRecord', { recordType: 3, recordName }).catch(ignore)
}

/** One use of a home-screen card, "每日一句" or "立即记录". */
export function doTnucleicAcid(cardType: string): void {
  $post('/remind/recordUser', {}, { token: localStore.get('token') ?? '', cardType }).catch(ignore)
}

/** Reports a reply that a screen was unable to use. */
export function getUploadErrorLog(record: unknown): void {
  $post('/record/uploadErrorLog', { errorLog: JSON.stringify(record) }).catch(ignore)
}
