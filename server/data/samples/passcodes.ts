/*
 * Seeds three passcodes worth 10, 50 and 100 yuan.
 */
import { seed } from '../../base/seed'
import { passcodes } from '../passcodes'

/**
 * The amount is stored in cents, so 10 yuan become 1000.
 */
const samplePasscodes = () => [10, 50, 100].map(yuan => ({ code: `ORVANE-${String(yuan).padStart(4, '0')}`, cents: yuan * 100 }))

export const seeds = [
  seed(passcodes, samplePasscodes),
]
