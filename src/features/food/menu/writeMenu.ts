import { LedgerRefusal } from '@/core/values/refusal'
import { isDemo } from '@/store/demo/demoMode'

/** Every change of the menu goes through it: that of the sample business stays as it is. */
export async function writeMenu(write: () => Promise<unknown>): Promise<void> {
  if (isDemo()) throw new LedgerRefusal('هذه بيانات تجريبية، ولا يُحفظ فيها شيء.')
  await write()
}
