import { router } from 'expo-router'

import type { DueInvoice } from '@/core/sales/dues'

/** The customers, with the largest debt on top. */
export const openDebts = () => router.navigate('/customers')

/** A single sale is opened itself. Among several he chooses where money is taken. */
export function openNamelessDebts([sale, another]: readonly DueInvoice[] = []): void {
  if (!sale || another) router.push('/collect')
  else router.push({ pathname: '/invoice/[id]', params: { id: sale.id } })
}
