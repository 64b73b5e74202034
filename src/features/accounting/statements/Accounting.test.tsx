/*
 * Drives the whole accounting page over a sample shop by pressing what a user would press, and
 * reads the text that appears. Before each test the shop is opened afresh, so changed expenses or
 * another role do not carry over.
 */
import { fireEventAsync, renderAsync, screen } from '@testing-library/react-native'
import { router } from 'expo-router'

import { anExpense } from '@/core/money/testing/fixtures'
import { SHOP } from '@/features/reports/testing/shop'
import { continueAs, openTestBusiness, type Seed } from '@/store/testing/testBusiness'
import { Accounting } from './Accounting'

/**
 * Replaces real navigation, so the test can read where a press would have led.
 */
const push = jest.spyOn(router, 'push').mockImplementation()

beforeEach(() => openTestBusiness(SHOP as Seed))

const press = (name: string | RegExp) => fireEventAsync.press(screen.getByRole('button', { name }))

it('covers all days when asked, and leads to the ledger of an expense for the same days', async () => {
  await renderAsync(<Accounting />)
  await press('الفترة: هذا الشهر')
  await press('الكل')
  expect(screen.getByText('كل الحركة')).toBeTruthy()
  expect(screen.getByText('الهامش 20٪')).toBeTruthy()

  await fireEventAsync.press(screen.getByText('إيجار'))
  // Covering all days leaves no first day, hence the empty from. The last day depends on the
  // current day, so any string will do.
  expect(push).toHaveBeenCalledWith({
    pathname: '/ledger/[accountId]',
    params: { accountId: 'expense:rent', from: '', to: expect.any(String) },
  })
  // The position stands at one day, so the period button has to be gone.
  await press('المركز')
  expect(screen.getByText('رصيد بالسالب')).toBeTruthy()
  expect(screen.queryByRole('button', { name: /^الفترة/ })).toBeNull()
})

it('calls a loss a loss, since no amount has a sign', async () => {
  const expenses = [anExpense({ date: '2024-04-09', amount: 900_000 })]
  // Opens the shop again with one expense large enough to turn its profit into a loss.
  await openTestBusiness({ ...SHOP, expenses } as Seed)
  await renderAsync(<Accounting />)
  await press('الفترة: هذا الشهر')
  await press('الكل')
  await press('المركز')
  expect(screen.getByText(/^الخسائر المتراكمة/)).toBeTruthy()
  expect(screen.queryByText(/^الأرباح المحتجزة/)).toBeNull()
})

it('shows a seller none of the figures', async () => {
  await continueAs('cashier')
  await renderAsync(<Accounting />)
  expect(await screen.findByText('الحسابات لمن يقرأ الأرقام')).toBeTruthy()
  expect(screen.queryByText('صافي المبيعات')).toBeNull()
})
