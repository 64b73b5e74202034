/** This device's one server, opened when it is first needed. It knows nothing of users or rules. */
import { counted, NOUNS } from '@/core/values/counted'
import { showAlert } from '@/platform/device/alerts'
import type { PrivilegedDatabase } from './accessRules'
import { deviceHome } from './log/deviceHome'
import type { LogHome } from './log/logHome'
import { memoryHome } from './log/memoryHome'
import { privilegedAccess } from './privileged'
import { DocumentServer } from './server'

let server: DocumentServer | undefined

export function deviceServer(): DocumentServer {
  server ??= new DocumentServer(deviceHome(), tellOfLoss)
  return server
}

/** For tests: from now on the device's server is a new one, empty or on the log of an earlier one. */
export function replaceDeviceServer(home: LogHome = memoryHome()): void {
  server = new DocumentServer(home, tellOfLoss)
}

export const privilegedDb: PrivilegedDatabase = {
  read: (look) => privilegedAccess(deviceServer()).read(look),
  transact: (change) => privilegedAccess(deviceServer()).transact(change),
}

/** How many are lost cannot always be told. */
function tellOfLoss(lostDocs: number): void {
  const lost = lostDocs > 0 ? `تعذّرت قراءة ${counted(lostDocs, NOUNS.record)}` : 'تعذّرت قراءة جزء منها'
  showAlert({
    title: 'تلف جزء من البيانات المحفوظة',
    message: `${lost}، وفُتحت الدفاتر بكل ما عدا ذلك. بقي الجزء التالف محفوظًا على هذا الجهاز. راجع آخر ما سجّلته، واستعد نسخة احتياطية إن نقص منه شيء.`,
  })
}
