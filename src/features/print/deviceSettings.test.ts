/*
 * Switches the open business between writes to show that each has its own print settings, then
 * reads the stored text itself.
 */
import { kv } from '@/platform/device/kv'
import { publishShopState } from '@/store/state/shopState'
import { currentDevicePrint, updateDevicePrint } from './deviceSettings'

it('keeps the choices of each business apart, and removes one that is cleared', () => {
  publishShopState({ activeShopUid: 'first' })
  updateDevicePrint({ paper: '80mm', autoInvoice: true })
  publishShopState({ activeShopUid: 'second' })
  expect(currentDevicePrint().paper).toBeUndefined()

  publishShopState({ activeShopUid: 'first' })
  expect(currentDevicePrint().paper).toBe('80mm')
  updateDevicePrint({ paper: undefined })
  // JSON.stringify drops the key whose value is undefined. Nobody set autoReceipt here: its false
  // was filled in when the settings were parsed.
  expect(JSON.parse(kv.get('print:first') ?? '')).toEqual({ v: 1, autoInvoice: true, autoReceipt: false })
})
