/*
 * Renders the same fund for two users in turn, first the one who opens the test business and then
 * a cashier, and compares the buttons and the fee that each of them sees.
 */
import { renderAsync, screen } from '@testing-library/react-native'

import { anExpense } from '@/core/money/testing/fixtures'
import { aFundStatement, aProject, fundedWith } from '@/core/projects/testing/fixtures'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { ClientFund } from './ClientFund'

const project = aProject({ funding: 'client' })
const { holds, entries } = fundedWith({ amount: 10_000_000 })

/**
 * The statement names an invoice that is not among these books, which is what brings up the button
 * for deleting its record.
 */
const books = {
  settings: { businessType: 'contracting' },
  projects: [project],
  projectHolds: holds,
  entries,
  expenses: [anExpense({ projectId: project.id, amount: 4_000_000 })],
  fundStatements: [aFundStatement({ invoiceId: 'gone' })],
} as const

const buttons = () => screen.queryAllByRole('button').map(({ props }) => props.accessibilityLabel)

it("lets nobody touch a client's money who may not spend for him", async () => {
  await openTestBusiness(books)
  await renderAsync(<ClientFund project={project} />)
  expect(buttons()).toEqual(
    expect.arrayContaining(['استلمت عهدة', 'إرجاع المتبقي للعميل', 'احذف السجل', 'تعديل طريقة الأتعاب']),
  )
  expect(screen.getByText('أتعابك')).toBeTruthy()
  await screen.unmountAsync()

  await continueAs('cashier')
  await renderAsync(<ClientFund project={project} />)
  expect(screen.getByText('الباقي من العهدة')).toBeTruthy()
  expect(screen.queryByText('أتعابك')).toBeNull()
  // An exact list, unlike the first check: one more button for the cashier fails the test.
  expect(buttons()).toEqual(['كشف العهدة حتى اليوم'])
})
