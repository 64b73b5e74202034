import type { AccountClosing } from '@/core/parties/closing'
import { aClosing, anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteClosing, issueClosingNumber, restoreClosing, saveClosing } from './closings'

const claimOn = (projectId: string, retention: number) =>
  anInvoice({
    id: projectId,
    projectId,
    items: [anInvoiceLine(), anInvoiceLine({ unitPrice: -retention, hold: 'retention' })],
  })

beforeEach(() => openTestBusiness({ invoices: [claimOn('villa', 500), claimOn('shop', 300)] }))

it.each<[string, Partial<AccountClosing>, number | undefined]>([
  ["a customer's whole account", {}, 800],
  ['one project', { projectId: 'shop' }, 300],
  ["a supplier's account", { party: 'supplier' }, undefined],
  ['an account that is said to hold none', { held: 0 }, undefined],
])('notes the retention still held on %s', async (_what, fields, held) => {
  await saveClosing(aClosing(fields))
  expect(getData().closings?.map((closing) => closing.held)).toEqual([held])
})

it.each([
  { party: 'customer', totalSales: 0 },
  { party: 'supplier', totalSales: 5_000 },
] as const)("numbers a $party's closing once, and restores it with that number", async (fields) => {
  await continueAs('accountant')
  const id = await saveClosing({ ...aClosing(fields), id: undefined })
  expect(await Promise.all([issueClosingNumber(id), issueClosingNumber(id)])).toEqual([1, 1])

  const closing = storedRow('closings', id)
  await deleteClosing(id)
  expect(getData()).toMatchObject({ closings: [], trail: [{ docId: id }] })
  if (closing) await restoreClosing(closing)
  expect(getData()).toMatchObject({ closings: [{ id, serial: 1 }], trail: [] })
})

it('brings back no closing that its documents no longer bear out', async () => {
  const [sale] = getData().invoices ?? []
  const closing = aClosing({ invoiceIds: ['villa'], totalSales: sale?.total })
  await seed({ closings: [closing] })
  await deleteClosing(closing.id)
  await saveClosing({ ...closing, id: 'anew' })
  await expect(restoreClosing(closing)).rejects.toThrow('فاتورة نهائية أخرى')
  await deleteClosing('anew')
  await seed({ invoices: [{ ...claimOn('villa', 500), total: 8_000 }] })
  await expect(restoreClosing(closing)).rejects.toThrow('تغيّرت فواتيرها')
})

it('neither moves nor deletes a closing of a closed period', async () => {
  await seed({ closings: [aClosing()], settings: { booksClosedThrough: '2024-05-31' } })
  await expect(saveClosing(aClosing({ date: '2024-06-01' }))).rejects.toThrow('الدفاتر مقفلة')
  await expect(deleteClosing('closing-1')).rejects.toThrow('الدفاتر مقفلة')
})
