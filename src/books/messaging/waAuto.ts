/** Where one customer, or one project of his, departs from what the business sends by itself on WhatsApp. */
import { markingDeletions } from '@/books/frame/settings'
import { waAutoPatch } from '@/core/messaging/reminderPolicy'
import type { RecordId } from '@/core/records/record'
import type { WaAutoOverride } from '@/core/settings/notifications'
import { userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'

type Overridden = { readonly id: RecordId }

/** Without an override he follows the business again. */
export function saveCustomerWaAuto(customer: Overridden, override?: WaAutoOverride): Promise<void> {
  return save('customers', customer, override)
}

/** Without an override it follows its customer again. */
export function saveProjectWaAuto(project: Overridden, override?: WaAutoOverride): Promise<void> {
  return save('projects', project, override)
}

async function save(
  name: 'customers' | 'projects',
  { id }: Overridden,
  override?: WaAutoOverride,
): Promise<void> {
  await mergeDoc(userDoc(name, id), markingDeletions({ waAuto: waAutoPatch(override) }))
}
