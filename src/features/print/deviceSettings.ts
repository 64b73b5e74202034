/** This phone's print settings, kept on the device for each business. No other phone sees them. */
import { type DevicePrintSettings, parseDevicePrint } from '@/core/settings/devicePrint'
import { createSignal, useCell } from '@/store/base/cell'
import { readKey, writeKey } from '@/store/base/deviceKeys'
import { getShopState, subscribeShops } from '@/store/state/shopState'

/** A field that is given without a value is removed. */
type DevicePrintPatch = Partial<DevicePrintSettings>

/** By business. The same text gives the same record, or its readers would be drawn without end. */
const lastRead = new Map<string, { readonly text?: string; readonly settings: DevicePrintSettings }>()

const writes = createSignal()

const keyOf = (business: string) => `print:${business}`

const openBusiness = () => getShopState().activeShopUid ?? 'local'

export function getDevicePrint(business: string): DevicePrintSettings {
  const text = readKey(keyOf(business))
  const last = lastRead.get(business)
  if (last && last.text === text) return last.settings

  const settings = parseDevicePrint(text)
  lastRead.set(business, { text, settings })
  return settings
}

export function setDevicePrint(business: string, patch: DevicePrintPatch): void {
  writeKey(keyOf(business), JSON.stringify({ ...getDevicePrint(business), ...patch, v: 1 }))
  writes.tell()
}

export function currentDevicePrint(): DevicePrintSettings {
  return getDevicePrint(openBusiness())
}

export function updateDevicePrint(patch: DevicePrintPatch): void {
  setDevicePrint(openBusiness(), patch)
}

function subscribe(listener: () => void): () => void {
  const stops = [writes.subscribe(listener), subscribeShops(listener)]
  return () => {
    for (const stop of stops) stop()
  }
}

export function useDevicePrint(): [DevicePrintSettings, typeof updateDevicePrint] {
  return [useCell({ get: currentDevicePrint, subscribe }), updateDevicePrint]
}
