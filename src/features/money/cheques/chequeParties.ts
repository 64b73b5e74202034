/** The other side of a cheque: a customer for one that was received, a supplier for one that was issued. */
import { useMemo } from 'react'

import type { ChequeKind } from '@/core/money/cheques'
import { useCustomers, useSuppliers } from '@/store/views/lists'
import type { PickerOption } from '@/ui/pickers/OptionSheet'

export const CHEQUE_PARTY = {
  received: {
    type: 'customer',
    label: 'الزبون',
    account: 'حساب الزبون',
    unregistered: 'زبون غير مسجّل',
    missing: 'الصك بلا زبون. اختر من تُقيَّد له الدفعة.',
  },
  issued: {
    type: 'supplier',
    label: 'المورّد',
    account: 'حساب المورّد',
    unregistered: 'مورّد غير مسجّل',
    missing: 'الصك بلا مورّد. اختر من تُقيَّد له الدفعة.',
  },
} as const

export function usePartyOptions(kind: ChequeKind): readonly PickerOption[] {
  const customers = useCustomers()
  const suppliers = useSuppliers()
  const parties = kind === 'received' ? customers : suppliers
  return useMemo(
    () => (parties ?? []).map(({ id, name, phone }) => ({ value: id, label: name, detail: phone })),
    [parties],
  )
}
