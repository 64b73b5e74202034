import { capabilitiesOf } from '@/core/team/capabilities'
import { accountPagesFor } from './accountPages'

it.each([
  { role: 'cashier', books: ['/documents', '/cheques', '/products', '/expenses', '/attachments', '/trash'] },
  { role: 'engineer', books: [] },
])('offers a $role no page that would refuse him', ({ role, books }) => {
  const pages = accountPagesFor(capabilitiesOf(role), { placeDetails: 'بيانات المحل', modules: [] })
  expect(pages.books.map(({ path }) => path)).toEqual(books)
  expect(pages.business.map(({ path }) => path)).toEqual(['/team'])
})

it('offers the personal space no page of a business', () => {
  const space = { placeDetails: 'بياناتك', modules: [], isPersonal: true }
  const { books, business } = accountPagesFor(capabilitiesOf('owner'), space)
  expect([...books, ...business].map(({ path }) => path)).toEqual(['/attachments', '/settings/shop'])
})
