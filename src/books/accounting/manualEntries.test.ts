import { aManualEntry } from '@/core/money/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteManualEntry, saveManualEntry } from './manualEntries'

const { date, memo, lines } = aManualEntry()

const numberOf = (id: string) => storedRow('manualEntries', id)?.number

beforeEach(() => openTestBusiness())

it('numbers each entry once, in the series of its writer', async () => {
  const first = await saveManualEntry({ date, memo, lines })
  await saveManualEntry({ id: first, number: 'ق-9', date, memo: 'تصحيح', lines })
  const second = await saveManualEntry({ date, memo, lines })
  await continueAs('accountant', { series: 'ب' })
  const his = await saveManualEntry({ date, memo, lines })
  expect([first, second, his].map(numberOf)).toEqual(['ق-1', 'ق-2', 'ب-ق-1'])

  await deleteManualEntry(his)
  expect(numberOf(his)).toBeUndefined()
  expect(getData().trail).toMatchObject([{ coll: 'manualEntries', docId: his }])
})

it('changes nothing in the closed period, and spends no number on the attempt', async () => {
  await seed({ manualEntries: [aManualEntry()], settings: { booksClosedThrough: '2024-05-31' } })
  await expect(saveManualEntry({ date, memo, lines })).rejects.toThrow('الدفاتر مقفلة')
  await expect(saveManualEntry(aManualEntry({ date: '2024-06-01' }))).rejects.toThrow('الدفاتر مقفلة')
  await expect(deleteManualEntry('manual-1')).rejects.toThrow('الدفاتر مقفلة')
  expect(getData().settings?.nextEntryNumber).toBeUndefined()
})
