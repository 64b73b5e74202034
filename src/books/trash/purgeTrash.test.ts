/*
 * Bins an invoice and an expense, closes the books over them, then purges as two roles and checks
 * what is left. The attachment tied to both records shows which ties purgeTrash cuts, and the
 * audit event shows what it reports. Deletion has to come before the closing date is seeded, so
 * that the closed period bears on the purge alone.
 */
import { storedTrash } from '@/books/trash/testing/testTrash'
import { anExpense } from '@/core/money/testing/fixtures'
import { anAttachment } from '@/core/records/testing/fixtures'
import { anInvoice } from '@/core/sales/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { targetsFor } from '@/core/trash/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { auditEvents, continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { runBulkDelete } from './bulkDelete'
import { purgeTrash } from './purgeTrash'

/**
 * The customer is never deleted, so its tie has to survive for either role.
 */
const refs = ['invoice:invoice-1', 'expense:expense-1', 'customer:customer-1'] as const

// The accountant's expense is purged too, yet its tie remains: purgeTrash detaches files only for
// a role with `deleteDocuments`.
it.each([
  { role: 'manager', refused: [], refsLeft: ['customer:customer-1'] },
  { role: 'accountant', refused: ['invoice-invoice-1'], refsLeft: refs },
] as const)(
  'purges what the $role may delete, in a closed period too',
  async ({ role, refused, refsLeft }) => {
    await openTestBusiness({
      invoices: [anInvoice()],
      expenses: [anExpense({ id: 'expense-1' })],
      documents: [anAttachment({ refs })],
    })
    await runBulkDelete(targetsFor('invoice-1', 'expense-1'))
    await seed({ settings: { booksClosedThrough: '2024-12-31' } })
    await continueAs(role)

    const result = await purgeTrash(await storedTrash(), capabilitiesOf(role))

    expect(result.refused).toMatchObject(
      refused.map((id) => ({ item: { id }, message: 'ليست لديك صلاحية حذفه' })),
    )
    expect((await storedTrash()).map(({ id }) => id)).toEqual(refused)
    // The void stays even where the invoice itself is purged, so number 1 remains taken.
    expect(getData()).toMatchObject({ documents: [{ refs: refsLeft }], voids: [{ number: '1' }] })
    const event = (await auditEvents()).find(({ action }) => action === 'purge')
    // Refused items are not counted: the accountant's refused invoice is left out.
    expect(event?.before?.count).toBe(result.done.length)
    expect(event).not.toHaveProperty('amount')
  },
)
