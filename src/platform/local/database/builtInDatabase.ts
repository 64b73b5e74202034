/** The built-in database as the app uses it: this device's server, the access rules and the signed-in user. */
import type { DatabaseBody } from '@/platform/database/types'
import { accessRules } from '@/platform/local/access/rules'
import { callerSource } from '@/platform/local/accounts/session'
import type { AccessRules } from './accessRules'
import { DatabaseClient } from './client/client'
import type { Line } from './client/line'
import { operations } from './client/operations'
import { deviceServer, replaceDeviceServer } from './deviceServer'
import type { LogHome } from './log/logHome'

let client: DatabaseClient | undefined

function getDb(): DatabaseClient {
  client ??= new DatabaseClient(deviceServer(), { rules: accessRules, callers: callerSource })
  return client
}

export const builtInDatabase: DatabaseBody = { getDb, ...operations }

/** Makes the database unreachable, slow, refusing or well again, for every tab and until it is set anew. */
export function setDatabaseLine(line: Line): Promise<void> {
  return getDb().setLine(line)
}

/**
 * For tests: from now on `getDb()` and `privilegedDb` lead to a new database. It is empty unless it is
 * given the home of an earlier one, and lets anybody do anything unless it is given rules.
 */
export function openFreshDatabase({
  home,
  rules,
  phone,
}: {
  home?: LogHome
  rules?: AccessRules
  phone?: string
} = {}): DatabaseClient {
  replaceDeviceServer(home)
  client = new DatabaseClient(deviceServer(), rules && { rules, callers: callerSource }, phone)
  return client
}

declare global {
  /** For journeys in a browser: `page.evaluate(() => databaseSwitch.setLine({ state: 'unreachable' }))`. */
  var databaseSwitch: { readonly setLine: typeof setDatabaseLine }
}

globalThis.databaseSwitch = { setLine: setDatabaseLine }
