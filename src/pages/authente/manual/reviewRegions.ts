/*
 * Describes what the manual review asks for in each region: the label, the hint for the number and
 * the required photos. The form picks a region by its position in the list and sends its `value`.
 */
import type { PhotoKey } from '../identity/useIdentity'

interface ManualReviewRegion {
  value: string
  label: string
  placeholder: string
  photos: { name: PhotoKey, title: string }[]
}

const cardPhotos: ManualReviewRegion['photos'] = [
  { name: 'idcardz', title: '身份证正面照' },
  { name: 'idcardf', title: '身份证反面照' },
  { name: 'idcards', title: '手持身份证照' },
]

/**
 * The list has to hold this very object, because the form compares by identity to find out whether
 * the mainland is chosen.
 */
export const mainland: ManualReviewRegion = { value: 'mainland', label: '中国大陆', placeholder: '请输入您的身份证号码', photos: cardPhotos }

/** The origins of documents that an administrator can review. */
export const regions: ManualReviewRegion[] = [
  mainland,
  { value: 'hongkong', label: '中国香港', placeholder: '请输入您的香港身份证号码（如 A123456(7)）', photos: cardPhotos },
  { value: 'macau', label: '中国澳门', placeholder: '请输入您的澳门身份证号码（如 1234567(8)）', photos: cardPhotos },
  {
    value: 'passport',
    label: '护照',
    placeholder: '请输入您的护照号码（如 E12345678）',
    photos: [{ name: 'idcardz', title: '护照资料页' }, { name: 'idcards', title: '手持护照照' }],
  },
]
