/*
 * Builds small books by hand and checks what is told of the imports in them: which batches are
 * listed, how many records each still has, which of them are in the books twice, and how that is
 * worded. The batches are read from the marks on the records alone, so each test sets up its own
 * marks and shares nothing but the two below.
 */
import { newImportMark } from '@/core/records/marks'
import { aCustomer, aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { batchWords, importBatches } from './importBatches'

const older = newImportMark(undefined, '2024-01-01T00:00:00.000Z')
const newer = newImportMark('زبائن.xlsx', '2024-02-01T00:00:00.000Z')

it('lists what is left of each import, the newest first', () => {
  const batches = importBatches({
    catalog: [aProduct({ imported: older }), aProduct({ id: 'typed' })],
    customers: [aCustomer({ imported: newer }), aCustomer({ imported: newer, createdByName: 'هدى' })],
    entries: [
      aPartyEntry({ kind: 'opening', imported: { ...older, file: 'أرصدة.csv' } }),
      aPartyEntry({ kind: 'credit', imported: newer }),
    ],
  })

  // The unmarked product is in no batch, and the credit entry is no opening balance. The older
  // mark has no file, so its batch takes the name from the opening entry.
  expect(batches).toMatchObject([
    { batch: newer.batch, file: 'زبائن.xlsx', byName: 'هدى', customers: 2, openings: 0 },
    { batch: older.batch, file: 'أرصدة.csv', products: 1, openings: 1 },
  ])
})

it('tells of a list that two phones have taken in at the same moment', () => {
  const [mine, his] = [newImportMark('أ.xls'), newImportMark('أ.xls')]
  const batches = importBatches({
    customers: [
      aCustomer({ id: '1', name: 'أحمد', phone: '0911234567', imported: mine }),
      aCustomer({ id: '2', name: 'احمد', phone: '+218911234567', imported: his }),
      aCustomer({ id: '3', name: 'أحمد', phone: '0920000000', imported: his }),
      aCustomer({ id: '4', name: 'أحمد', phone: '0920000000' }),
    ],
    catalog: [mine, his].map((imported, at) => aProduct({ id: `${at}`, name: 'شاش', imported })),
  })
  // One pair of customers and one of products make 2 for each batch. Customers 3 and 4 are no
  // pair, as 4 has no mark.
  expect(batches.map(({ doubled }) => doubled)).toEqual([2, 2])
})

it('says what an import still holds', () => {
  const [empty] = importBatches({ suppliers: [aSupplier({ imported: older })] })
  const counts = { customers: 0, suppliers: 0, products: 0, categories: 0, openings: 0, priorSales: 0 }
  expect(empty && batchWords(empty)).toBe('مورّد واحد')
  expect(batchWords({ ...counts, suppliers: 2, priorSales: 3 })).toBe('مورّدين، 3 فترات من المبيعات المرحّلة')
  expect(batchWords(counts)).toBe('لم يبقَ منه شيء')
})
