/*
 * Runs links through `nativeTarget` and compares the whole route, `params` included; null stands
 * for a link that leads to no page. Some links come from `recordLinks`, which ties building a link
 * to reading it.
 */
import { recordLinks } from './links'
import { nativeTarget } from './nativeTarget'

const voucher = (kind: string, id: string) => ({ pathname: '/voucher/[kind]/[id]', params: { kind, id } })

// The id 'a&b/?c' holds characters that divide a link, so it survives only if the builder escapes
// them. An empty `group` gives way to `expense`, while '/invoice/' is another path than
// '/invoice'.
it.each([
  { link: recordLinks.invoice('a&b/?c'), route: { pathname: '/invoice/[id]', params: { id: 'a&b/?c' } } },
  { link: recordLinks.closing('c'), route: { pathname: '/closing/[id]', params: { id: 'c' } } },
  { link: recordLinks.purchase('b'), route: { pathname: '/purchases', params: { id: 'b' } } },
  { link: '/purchase?id=b', route: { pathname: '/purchases', params: { id: 'b' } } },
  { link: '/purchase', route: null },
  { link: '/personal/new?id=r', route: { pathname: '/personal/record', params: { id: 'r' } } },
  { link: recordLinks.paymentVoucher('p'), route: voucher('payment', 'p') },
  { link: '/voucher?expense=x&group=g', route: voucher('group', 'g') },
  { link: '/voucher?group=&expense=x', route: voucher('expense', 'x') },
  {
    link: '/site-diary?project=p%2F1&date=2024-05-07',
    route: { pathname: '/site-diary/[project]', params: { project: 'p/1', date: '2024-05-07' } },
  },
  { link: '/site-diary?date=2024-05-07', route: null },
  { link: '/invoice?id=', route: null },
  { link: '/invoice/?id=a', route: null },
  { link: undefined, route: null },
])('reads $link', ({ link, route }) => {
  expect(nativeTarget(link)).toEqual(route)
})
