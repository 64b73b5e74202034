/** Who works in the demo of a building contractor. It stands here, since the kits are not part of every build. */
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { ShopMembership } from '@/core/team/membership'
import { businessTypeOf } from '@/core/trade/businessTypes'
import type { StoreSnapshot } from '@/store/state/snapshot'
import { DEMO_UID } from './demoMode'

/** The accountant of every demo, as her records name her. */
export const DEMO_ACCOUNTANT = { uid: 'demo-accountant', name: 'هناء' } as const

/** The projects of the demo user while he plays the site engineer. */
export const DEMO_ENGINEER_PROJECTS: readonly RecordId[] = ['pj-villa', 'pj-house']

export const DEMO_CONTRACTING_TEAM: readonly ShopMembership[] = [
  {
    uid: DEMO_UID,
    shopUid: DEMO_UID,
    role: 'engineer',
    name: 'م. طارق الزنتاني',
    series: 'أ',
    projects: DEMO_ENGINEER_PROJECTS,
    joinedAt: '2026-09-01T08:00:00.000Z',
  },
  {
    uid: 'demo-eng-2',
    shopUid: DEMO_UID,
    role: 'engineer',
    name: 'م. سالم القمودي',
    series: 'ب',
    projects: ['pj-site2'],
    joinedAt: '2026-09-20T08:00:00.000Z',
  },
  {
    uid: DEMO_ACCOUNTANT.uid,
    shopUid: DEMO_UID,
    role: 'accountant',
    name: DEMO_ACCOUNTANT.name,
    series: 'ج',
    joinedAt: '2026-08-01T08:00:00.000Z',
  },
]

/** Only the contractor has a team. */
export function demoTeamOf({ settings }: Pick<StoreSnapshot, 'settings'>): readonly ShopMembership[] {
  return businessTypeOf(settings) === 'contracting' ? DEMO_CONTRACTING_TEAM : NO_ROWS
}
