/** Which actions a row of a sales document offers to whom, and where each stands. */

import { copyProblem } from '@/core/projects/contract/claims'
import type { DueInvoice } from '@/core/sales/dues'
import { mayVoid } from '@/core/sales/mayVoid'
import type { CapabilitySet } from '@/core/team/capabilities'
import type { IsoDay } from '@/core/values/days'
import { isOwing } from './standing'

const MENU = ['share', 'print', 'remind', 'collect', 'tag', 'copy', 'edit', 'void', 'delete'] as const

export type InvoiceActionKey = (typeof MENU)[number]

export type ListUser = {
  readonly can: CapabilitySet
  readonly uid: string | undefined
  /** The owner views the app as a member: nothing that writes is offered. */
  readonly isViewing: boolean
  readonly today: IsoDay
  /** His list has a tag sheet to open. */
  readonly hasTagSheet: boolean
}

type Placed = Readonly<Record<'menu' | 'leading' | 'trailing', readonly InvoiceActionKey[]>>

export function offeredActions(invoice: DueInvoice, actor: ListUser): Placed {
  const { can, uid, isViewing, today, hasTagSheet } = actor
  const writes = !isViewing
  const offers: Record<InvoiceActionKey, boolean> = {
    share: true,
    print: true,
    remind: invoice.type === 'sale' && isOwing(invoice) && invoice.uncovered > 0,
    collect: writes && can.managePayments && isOwing(invoice),
    tag: writes && can.sell && hasTagSheet && invoice.type !== 'quote',
    copy: writes && !copyProblem(invoice) && (invoice.type === 'return' ? can.returnSales : can.sell),
    // The editor is the page on which one sells.
    edit: writes && can.sell && can.editSales && invoice.type !== 'return',
    void: writes && !invoice.isReturned && mayVoid(invoice, can, uid, today),
    delete: writes && can.deleteDocuments,
  }
  const offered = (keys: readonly InvoiceActionKey[]) => keys.filter((key) => offers[key])
  return {
    menu: offered(MENU),
    leading: offered([offers.collect ? 'collect' : 'remind', 'share']),
    trailing: offered(['delete', 'tag']),
  }
}
