/**
 * The rules as they are published to a real Firebase, run beside those of the built-in database: whatever a test
 * asks of its database, both must answer alike, within the limits that the service has for a request and a batch.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { accessRules } from '@/platform/local/access/rules'
import type { AccessRequest, AccessRules, ReadDocument } from '@/platform/local/database/accessRules'
import { RulesFile } from './rulesLanguage/rulesFile'

export const publishedRules = new RulesFile(readFileSync(join(__dirname, '../firestore.rules'), 'utf8'))

/** What was looked up for each batch. All its writes are judged with one and the same `read`. */
const lookedUp = new WeakMap<ReadDocument, Set<string>>()

let differences: string[] = []

afterEach(() => {
  const found = differences
  differences = []
  if (found.length > 0) throw new Error(`firestore.rules judges otherwise:\n${found.join('\n')}`)
})

export const bothRules: AccessRules = (request, read) => {
  const isAllowed = accessRules(request, read)
  const batch = lookedUp.get(read) ?? new Set()
  lookedUp.set(read, batch)
  const verdict = publishedRules.judge(request, read, batch)
  if (verdict.isAllowed !== isAllowed) differences.push(told(request, verdict.overLimit))
  return isAllowed
}

function told(request: AccessRequest, overLimit = 'another meaning'): string {
  const { operation, collection, caller } = request
  return `${overLimit}: ${operation} ${collection} by ${caller?.uid} ${JSON.stringify(request)}`
}
