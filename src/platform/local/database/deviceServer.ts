/** This device's one server, opened when it is first needed. It knows nothing of users or rules. */
import { showAlert } from '@/platform/device/alerts'
import type { PrivilegedDatabase } from './accessRules'
import { deviceHome } from './log/deviceHome'
import type { LogHome } from './log/logHome'
import { memoryHome } from './log/memoryHome'
import { privilegedAccess } from './privileged'
import { DocumentServer } from './server'

let server: DocumentServer | undefined

export function deviceServer(): DocumentServer {
  server ??= new DocumentServer(deviceHome(), tellOfDamage)
  return server
}

/** For tests: from now on the device's server is a new one, empty or on the log of an earlier one. */
export function replaceDeviceServer(home: LogHome = memoryHome()): void {
  server = new DocumentServer(home, tellOfDamage)
}

export const privilegedDb: PrivilegedDatabase = {
  read: (look) => privilegedAccess(deviceServer()).read(look),
  transact: (change) => privilegedAccess(deviceServer()).transact(change),
}

function tellOfDamage(): void {
  showAlert({
    title: 'تلف جزء من البيانات المحفوظة',
    message:
      'فُتحت الدفاتر بما حُفظ قبل موضع التلف، وبقي الجزء التالف محفوظًا على هذا الجهاز. راجع سجلاتك، واستعد نسخة احتياطية إن نقص منها شيء.',
  })
}
