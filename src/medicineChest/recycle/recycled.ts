/*
 * Puts together the picture key and the short texts for a deleted entry, leaving out whatever is
 * not known.
 */
import type { Medicine } from '@/contract/medicine.ts'
import type { Remind } from '@/contract/remind.ts'
import { dosesText, unitText } from '@/domain/amountText.ts'

/** What the recycle bin shows of a deleted medicine or reminder. */

/** The key or name of the picture to show. */
export const pictureOf = ({
  thumbnail,
  image,
  picture,
}: Partial<Pick<Medicine, 'thumbnail' | 'image' | 'picture'>>): string =>
  thumbnail || image || picture?.split(';')[0] || ''

/**
 * Empty parts go before the joining, so that no separator stands beside a gap.
 */
const joined = (parts: (string | undefined | false)[]): string => parts.filter(Boolean).join(' · ')

export const remindDetails = ({ takeTimeName, dose, unit, nickName }: Remind): string =>
  joined([takeTimeName, Boolean(dose) && dosesText({ dose, unit }), nickName])

/**
 * The count is compared as text: a stock of 0 becomes "余 0片", whereas a plain truth test would
 * drop it.
 */
export const medicineDetails = ({ categoryName, expirationDate, medicineCount, unit }: Medicine): string =>
  joined([
    categoryName,
    expirationDate && `有效期至 ${expirationDate}`,
    String(medicineCount ?? '') !== '' && `余 ${medicineCount}${unitText(unit)}`,
  ])

export const deletedText = ({ updateTime = '' }: { updateTime?: string }): string => `删除于 ${updateTime.slice(0, 16)}`
