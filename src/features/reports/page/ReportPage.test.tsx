/*
 * Opens the page of one report as a route would, with the kind as its parameter, on a test
 * business in the store. One test follows a question from the note that asks it to the answer that
 * uses it, and the other checks what a member without the right sees. The business and the member
 * must be set before the page is rendered.
 */
import { fireEvent, renderAsync, screen } from '@testing-library/react-native'
import { useLocalSearchParams } from 'expo-router'

import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { ReportPage } from './ReportPage'

// Only the hook that reads the route is replaced, and the rest of the router stays real.
jest.mock('expo-router', () => ({ ...jest.requireActual('expo-router'), useLocalSearchParams: jest.fn() }))

/**
 * The parameter is set first, since the page reads it on its first render.
 */
const open = async (kind: string) => {
  jest.mocked(useLocalSearchParams).mockReturnValue({ kind })
  await renderAsync(<ReportPage />)
}

// Cash of 10,000,000 thousandths is 10,000. At 450 a gram the threshold of 85 grams comes to
// 38,250, so the wealth falls short of it.
it('asks for the price of gold, without which nobody knows whether the wealth owes any alms', async () => {
  await openTestBusiness({
    settings: { opening: { date: '2024-01-01', cash: 10_000_000, bank: 0, stock: 0 } },
  })
  await open('zakat')
  expect(screen.getByText(/يلزم سعر غرام الذهب اليوم/)).toBeTruthy()
  fireEvent.changeText(screen.getByLabelText('سعر غرام الذهب اليوم'), '450')
  expect(screen.getByText(/المال أقل من النصاب \(38,250\)/)).toBeTruthy()
})

// The right is taken from the member who is current when the page renders, hence the switch to the
// cashier before opening it.
it('is closed to a member who may not read the report', async () => {
  await openTestBusiness()
  await continueAs('cashier')
  await open('income_statement')
  expect(screen.getByText('هذا التقرير ليس ضمن صلاحياتك')).toBeTruthy()
})
