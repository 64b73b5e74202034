/** Whether the app runs a demo business, whose books live in memory. Never stored: off after every start. */
import type { ShopRole } from '@/core/team/membership'
import { createCell, useCell } from '@/store/base/cell'

/** The uid of the demo user, and the id of his business. */
export const DEMO_UID = 'demo'

export const DEMO_ACTOR = { uid: DEMO_UID, name: 'أحمد' } as const

export const DEMO_NO_FIRESTORE = 'النسخة التجريبية لا تكتب في قاعدة البيانات.'

export const DEMO_SERVER_MESSAGE = 'هذا يحتاج حسابًا حقيقيًا متصلًا بالخادم، ولا يعمل في النسخة التجريبية.'

export const DEMO_UNKEPT_MESSAGE = 'هذا لا يُحفظ في النسخة التجريبية.'

const demo = createCell<{ readonly isOn: boolean; readonly role: ShopRole }>({ isOn: false, role: 'owner' })

let isMarkedForShots = false

export function setDemoFlag(isOn: boolean, role: ShopRole = demoRole()): void {
  demo.set({ isOn, role })
}

export function isDemo(): boolean {
  return demo.get().isOn
}

/** The role that the demo user plays. */
export function demoRole(): ShopRole {
  return demo.get().role
}

export const subscribeDemo = demo.subscribe

export function useDemo(): boolean {
  return useCell(demo).isOn
}

/** Marks this as a build for taking screenshots, for as long as it runs. */
export function markShotsBuild(): void {
  isMarkedForShots = true
}

export function isShotsBuild(): boolean {
  return isMarkedForShots
}

/** Only a build for screenshots may put demo books in the place of real ones. */
export function demoAllowed(): boolean {
  return isShotsBuild()
}
