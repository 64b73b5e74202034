/*
 * Decides whether the till still shows the sale that was just made or voided, and draws its card.
 * The result of useLastSale is what LastSaleCard expects, and an entry without an id stands for a
 * void. Dismissing clears the entry in the till state, after which the hook returns nothing and
 * the card goes.
 */
import { router } from 'expo-router'

import { mayVoid } from '@/core/sales/mayVoid'
import { printStatus } from '@/features/print/printStatus'
import { VoidedCard } from '@/features/sales/page/VoidedCard'
import { DoneCard } from '@/features/till/bill/DoneCard'
import type { LastSale, VoidedSale } from '@/features/till/lastSale'
import { useRecord } from '@/store/state/snapshot'
import { useActingUid, useCapabilities } from '@/store/team/capabilities'
import { usePosCart } from '@/store/till/carts'
import { useOwedBy } from '@/store/views/prices'
import { useSetting } from '@/store/views/settings'
import { printReceipt } from './paying'
import { change, openSheet, useTill, useTillState } from './till'

/** Nothing while another sale is on the bill, save after a void: somebody still waits for his money. */
export function useLastSale(): LastSale | VoidedSale | undefined {
  const [{ lines }] = usePosCart()
  const last = useTillState((state) => state.last)
  // With goods on the bill a sale, which has an id, is hidden, while a void, which has none,
  // stays. With an empty bill the entry is returned as it is, even when there is none.
  return lines.length > 0 && last?.id !== undefined ? undefined : last
}

/** The sale that was just made or voided, with the money to hand back. It goes with the next goods. */
export function LastSaleCard({ last }: { last: LastSale | VoidedSale }) {
  const { till } = useTill()
  // The print state goes with the sale it belongs to, or the next card would start with it.
  const dismiss = () => change(till, { last: undefined, printing: undefined })
  // This check also narrows the type, so SoldCard and its hooks run only for a real sale.
  if (last.id === undefined) return <VoidedCard returnId={last.returnId} onClose={dismiss} />
  return <SoldCard last={last} onDismiss={dismiss} />
}

function SoldCard({ last, onDismiss }: { last: LastSale; onDismiss: () => void }) {
  const { till } = useTill()
  const printing = useTillState((state) => state.printing)
  const invoice = useRecord('invoices', last.id)
  const can = useCapabilities()
  const uid = useActingUid()
  // Until the invoice is found in the records, the card has no number and offers no void.
  const isHis = invoice ? mayVoid(invoice, can, uid) : false
  return (
    <DoneCard
      last={{ ...last, number: invoice?.number }}
      owedInAll={useOwedBy(invoice?.customerId)}
      decimals={useSetting('decimals')}
      symbol={useSetting('currencySymbol')}
      status={printStatus(printing, 1)}
      printing={printing === 'running'}
      onPrint={() => void printReceipt(till, last.id)}
      onOpen={() => router.push({ pathname: '/invoice/[id]', params: { id: last.id } })}
      onDismiss={onDismiss}
      onVoid={isHis ? () => openSheet(till, 'void', { voided: last.id }) : undefined}
    />
  )
}
