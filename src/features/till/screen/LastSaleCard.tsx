import { router } from 'expo-router'

import { mayVoid } from '@/core/sales/mayVoid'
import { printStatus } from '@/features/print/printStatus'
import { DoneCard } from '@/features/till/bill/DoneCard'
import type { LastSale } from '@/features/till/lastSale'
import { useRecord } from '@/store/state/snapshot'
import { useActingUid, useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { printReceipt } from './paying'
import { change, openSheet, useTill, useTillState } from './till'

/** The sale that was just made, with the change to hand back. It goes when the next one begins. */
export function LastSaleCard({ last }: { last: LastSale }) {
  const { till } = useTill()
  const printing = useTillState((state) => state.printing)
  const invoice = useRecord('invoices', last.id)
  const can = useCapabilities()
  const uid = useActingUid()
  const isHis = invoice ? mayVoid(invoice, can, uid) : false
  return (
    <DoneCard
      last={{ ...last, number: invoice?.number }}
      decimals={useSetting('decimals')}
      symbol={useSetting('currencySymbol')}
      status={printStatus(printing, 1)}
      printing={printing === 'running'}
      onPrint={() => void printReceipt(till, last.id)}
      onOpen={() => router.push({ pathname: '/invoice/[id]', params: { id: last.id } })}
      onDismiss={() => change(till, { last: undefined, printing: undefined })}
      onVoid={isHis ? () => openSheet(till, 'void', { voided: last.id }) : undefined}
    />
  )
}
