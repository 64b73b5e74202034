/** What each currency costs in the home currency, and which currencies the space works with. */
import { useState } from 'react'

import { pfCurrency } from '@/core/personal/currencies'
import type { PfRateBook } from '@/core/personal/rates'
import { SpacePage } from '@/features/personal/pieces/SpacePage'
import { usePersonalBooks, usePersonalCurrencies, useRateBook } from '@/store/views/personal'
import { StatePage } from '@/ui/page/StatePage'
import { Panel } from '@/ui/panels/Panel'
import { Muted } from '@/ui/text/Muted'
import { CurrencyChoices } from './CurrencyChoices'
import { NewRate } from './NewRate'
import { RateLine } from './RateLine'

const TITLE = 'أسعار الصرف'

/**
 * Waits for both the books and the rate book. The books are only checked for presence; what is
 * passed on is the rate book alone.
 */
export function RatesScreen() {
  const books = usePersonalBooks()
  const rates = useRateBook()
  return books && rates ? <Rates rates={rates} /> : <StatePage title={TITLE} />
}

function Rates({ rates }: { rates: PfRateBook }) {
  const { home, currencies } = usePersonalCurrencies()
  // Holds one code at most, so opening a currency closes the one open before. With 'USD' open, a
  // tap on 'EUR' stores 'EUR', and a second tap on 'EUR' stores undefined, which closes all rows.
  const [opened, setOpened] = useState<string>()
  // The home currency needs no rate against itself, so it is missing from the rows, the panel's
  // count and the choices of NewRate.
  const foreign = currencies.filter((code) => code !== home)
  // NewRate is keyed by the home currency: when that changes it mounts afresh, and state it held
  // for the former one is gone.
  return (
    <SpacePage title={TITLE} subtitle={`مقابل ${pfCurrency(home).the}`}>
      <Panel title="آخر سعر لكل عملة" icon="dollar" count={foreign.length}>
        {foreign.map((code) => (
          <RateLine
            key={code}
            currency={code}
            rates={rates}
            isOpen={code === opened}
            onPress={() => setOpened(code === opened ? undefined : code)}
          />
        ))}
      </Panel>
      <NewRate key={home} home={home} currencies={foreign} />
      <CurrencyChoices />
      <Muted size={12}>
        لا يجلب التطبيق الأسعار من الإنترنت. السعر الذي تكتبه هنا يُقترح في كل حركة جديدة بتلك العملة.
      </Muted>
    </SpacePage>
  )
}
