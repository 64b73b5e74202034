/** What every sale has in common with which a project is billed: on account, without tax, and for one thing. */
import type { InvoiceInput } from '@/books/sales/invoiceRecord'
import type { Project } from '@/core/projects/project'
import { type InvoiceLine, NO_DISCOUNT } from '@/core/sales/invoice'
import type { IsoDay } from '@/core/values/days'

type Days = {
  readonly date: IsoDay
  /** One that has passed by then becomes the day of the sale. */
  readonly dueDate?: IsoDay
}

export function projectSale(project: Project, line: InvoiceLine, { date, dueDate }: Days): InvoiceInput {
  return {
    type: 'sale',
    customerId: project.customerId,
    customerName: project.customerName,
    projectId: project.id,
    date,
    dueDate: dueDate && dueDate > date ? dueDate : date,
    paymentType: 'credit',
    items: [line],
    discount: NO_DISCOUNT,
    taxRate: 0,
  }
}
