import { readFileSync } from 'node:fs'
import { join } from 'node:path'

import { withoutAbsent } from '@/core/records/record'
import { type Capability, capabilitiesOf } from '@/core/team/capabilities'
import { SHOP_ROLES } from '@/core/team/membership'
import type { DocumentData } from '@/platform/database/types'
import {
  ACCESS_CASES,
  type AccessCase,
  OTHER_DOCUMENTS,
  ROSTER,
  SIGNED_IN_AT,
} from '@/platform/local/access/testing/cases'
import type { AccessRequest, Caller } from '@/platform/local/database/accessRules'
import { addressOf } from '@/platform/local/database/paths'
import { rosterRowPath } from './member'
import { accessRules } from './rules'

const PEOPLE = ['owner', 'stranger', ...Object.keys(ROSTER)].sort()

const documents = new Map<string, DocumentData>([
  ...Object.values(ROSTER).map((row) => [rosterRowPath(row.shopUid, row.uid), row] as const),
  ...Object.entries(OTHER_DOCUMENTS),
])

function requestOf(
  { operation, path, before, after, where = {} }: AccessCase,
  caller: Caller | null,
): AccessRequest {
  if (operation === 'list' || operation === 'listGroup') {
    const filters = Object.entries(where).map(([field, value]) => ({ field, operator: '==' as const, value }))
    return { operation: 'list', caller, collection: path, isGroup: operation === 'listGroup', filters }
  }
  return {
    operation,
    caller,
    ...addressOf(path),
    before,
    after: after && withoutAbsent({ ...before, ...after }),
  }
}

it.each(ACCESS_CASES)('who may $to', (accessCase) => {
  const passes = (caller: Caller | null) =>
    accessRules(requestOf(accessCase, caller), (path) => documents.get(path))

  const allowed = PEOPLE.filter((uid) => passes({ uid, authTime: Date.parse(SIGNED_IN_AT) }))

  expect(allowed).toEqual([...accessCase.allowed].sort())
  expect(passes(null)).toBe(false)
})

it('gives each capability to the same roles in firestore.rules as in the app', () => {
  const rules = readFileSync(join(__dirname, 'firestore.rules'), 'utf8')
  const asked = new Set(Array.from(rules.matchAll(/can\(shop, '(\w+)'\)/g), ([, name]) => name as Capability))
  expect(asked.size).toBeGreaterThan(0)

  for (const capability of asked) {
    const roles = SHOP_ROLES.filter(({ value }) => capabilitiesOf(value)[capability]).map(
      ({ value }) => `'${value}'`,
    )
    expect(rules).toContain(`'${capability}': [${roles.join(', ')}]`)
  }
})
