/** The addresses at which records open. Statements and ledgers link their rows to these. */
import type { RecordId } from './record'

const linkTo = (address: string) => (id: RecordId) => `${address}=${encodeURIComponent(id)}`

export const recordLinks = {
  invoice: linkTo('/invoice?id'),
  paymentVoucher: linkTo('/voucher?id'),
  groupVoucher: linkTo('/voucher?group'),
  expenseVoucher: linkTo('/voucher?expense'),
  purchase: linkTo('/purchases?id'),
  closing: linkTo('/closing?id'),
  customer: linkTo('/customer?id'),
  supplier: linkTo('/supplier?id'),
  employee: linkTo('/employee?id'),
  product: linkTo('/product?id'),
  project: linkTo('/project?id'),
  siteIssue: linkTo('/site-issue?id'),
  repair: linkTo('/repair?id'),
} as const
