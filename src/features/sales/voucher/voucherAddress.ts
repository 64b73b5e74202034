/** The address of a voucher's page, and the money that such an address names. */
import type { Href } from 'expo-router'

import type { MoneyRecordRef } from '@/core/parties/vouchers'
import type { Payment } from '@/core/sales/payment'

export function voucherHref(record: MoneyRecordRef): Href {
  return { pathname: '/voucher/[kind]/[id]', params: paramsOf(record) }
}

/** What was collected together stands on one voucher, under one number. */
export function voucherOfPayment({ id, groupId }: Pick<Payment, 'id' | 'groupId'>): Href {
  return voucherHref(groupId ? { kind: 'group', groupId } : { kind: 'payment', paymentId: id })
}

export function paramsOf(record: MoneyRecordRef): { kind: string; id: string } {
  switch (record.kind) {
    case 'expense':
      return { kind: 'expense', id: record.expenseId }
    case 'group':
      return { kind: 'group', id: record.groupId }
    case 'payment':
      return { kind: 'payment', id: record.paymentId }
    case 'payments':
      return { kind: 'payment', id: record.paymentIds[0] ?? '' }
  }
}

export function recordAt(kind: string | undefined, id: string | undefined): MoneyRecordRef | undefined {
  if (!id) return undefined
  if (kind === 'expense') return { kind, expenseId: id }
  return kind === 'group' ? { kind, groupId: id } : { kind: 'payment', paymentId: id }
}
