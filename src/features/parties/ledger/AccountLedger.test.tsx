/*
 * Renders the ledger with a short and a long balance and checks where the padding of the short one
 * ends up.
 */
import { render, screen } from '@testing-library/react-native'
import { View } from 'react-native'

import { supplierBalanceReading } from '@/core/money/balanceReadings'
import type { PartyStatementRow } from '@/core/parties/accountStatement'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { AccountLedger } from './AccountLedger'

it('keeps a short balance beside its word', async () => {
  await openTestBusiness()
  const lines = [7_000, 1_250_000].map(
    (balance): PartyStatementRow => ({
      key: `${balance}`,
      date: '2024-05-07',
      label: 'فاتورة شراء',
      debit: balance,
      credit: 0,
      balance,
    }),
  )
  const around = { head: <View />, empty: <View /> }
  render(<AccountLedger lines={lines} decimals={3} reading={supplierBalanceReading} {...around} />)
  // With three decimals 7_000 reads 7 and 1_250_000 reads 1,250. The blanks that make up the
  // difference follow the word, in a direction isolate of their own.
  expect(screen.getByText(/^\u20667\u2069 علينا\u2066\s+\u2069$/)).toBeTruthy()
  expect(screen.getByText('\u20661,250\u2069 علينا')).toBeTruthy()
})
