import { postUnseen } from './http.ts'
import { localStore } from '../state/storage.ts'

// Counts and reports that nobody waits for, and of whose failure nobody hears.

/** One use of a feature, named by a short label ("吃药打卡"). */
export function addRecord(recordName: string): void {
  void postUnseen('/user/addRecord', { recordType: 3, recordName })
}

/** One use of a home-screen card, "每日一句" or "立即记录". */
export function doTnucleicAcid(cardType: string): void {
  void postUnseen('/remind/recordUser', {}, { token: localStore.get('token') ?? '', cardType })
}

/** Reports a reply that a screen was unable to use. */
export function getUploadErrorLog(record: unknown): void {
  void postUnseen('/record/uploadErrorLog', { errorLog: JSON.stringify(record) })
}
