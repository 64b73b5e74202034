/*
 * Checks that `surplusSettlements` reports only the money no day accounts for. One labour day and
 * one machine day each name a single record, and further records stand beside them as duplicates,
 * as records of another project or lessor, or under an id without the settlement prefix.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import { aLabourDay, aMachine, anEquipmentDay } from '@/core/projects/testing/fixtures'
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { surplusSettlements } from './settledDays'

const projectId = 'project-1'

it('finds wages and rent that were settled beyond their days, on the project and with its lessors', () => {
  const bill = aPartyEntry({ party: 'supplier', partyId: 'lessor', kind: 'bill', amount: 300 })
  const lists = {
    labourDays: [aLabourDay({ rate: 50, expenseId: 'wage_whole' })],
    equipment: [aMachine({ supplierId: 'lessor' })],
    equipmentDays: [anEquipmentDay({ rate: 300, entryId: 'rent_whole' })],
    expenses: [
      anExpense({ id: 'wage_whole', projectId, amount: 50 }),
      anExpense({ id: 'wage_again', projectId, amount: 70 }),
      anExpense({ id: 'wage_elsewhere', projectId: 'project-2', amount: 70 }),
      anExpense({ id: 'rent_again', projectId, amount: 300 }),
      anExpense({ id: 'typed', projectId, amount: 90 }),
    ],
    entries: [
      { ...bill, id: 'rent_whole' },
      { ...bill, id: 'rent_more' },
      { ...bill, id: 'typed' },
      { ...bill, id: 'rent_elsewhere', partyId: 'another lessor' },
    ],
  }
  // `wage_whole` comes to 50 − 50 = 0 and drops out, while no day names `wage_again`, so its full
  // 70 remains.
  expect(surplusSettlements('wage', projectId, lists)).toMatchObject([{ id: 'wage_again', amount: 70 }])
  // Expenses come before bills. `rent_whole` is used up by its day of 300; `rent_more` has no day
  // and is placed here only because its lessor's machine worked on this project.
  expect(surplusSettlements('rent', projectId, lists)).toMatchObject([
    { id: 'rent_again', amount: 300 },
    { id: 'rent_more', supplierId: 'lessor', amount: 300 },
  ])
})
