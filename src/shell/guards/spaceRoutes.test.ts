/*
 * Checks which paths each of the two spaces turns away, asking spaceRefuses once for the business
 * and once for the personal space. A table of sample paths pins the edges of the prefix matching,
 * and a pass over PAGES ties the answers to the space that each page declares.
 */
import { PAGES } from '@/core/pages'
import { isPersonalRoute, spaceRedirect, spaceRefuses } from './spaceRoutes'

describe('spaceRefuses', () => {
  it.each([
    { path: '/personal', why: 'the space itself', business: true, personal: false },
    { path: '/personal/record', why: 'a page under it', business: true, personal: false },
    { path: '/personally', why: 'only begins like it', business: false, personal: true },
    { path: '/new', why: 'sells', business: false, personal: true },
    { path: '/settings', why: 'shared, but only itself', business: false, personal: false },
    { path: '/settings/numbering', why: 'a setting of businesses', business: false, personal: true },
    { path: '/settings/shop', why: 'a shared setting', business: false, personal: false },
    { path: '/ruzmal/history', why: 'under a shared page', business: false, personal: false },
    { path: '/ruzmal-profile', why: 'belongs to the user', business: false, personal: false },
    { path: '/', why: 'the start', business: false, personal: false },
  ])('$path ($why)', ({ path, business, personal }) => {
    expect({ business: spaceRefuses(path, false), personal: spaceRefuses(path, true) }).toEqual({
      business,
      personal,
    })
  })

  it('lets the personal space keep a tab, although a link to it leads home', () => {
    expect(spaceRefuses('/invoices', true)).toBe(false)
    expect(spaceRedirect('/invoices', true)).toBe('/home')
  })

  // A page that declares no space belongs to the business, so it alone must be refused in the
  // personal space. A page newly listed in PAGES is covered here without a row in the table above.
  it.each(PAGES)('knows the space of $path', ({ path, space }) => {
    expect(isPersonalRoute(path)).toBe(space === 'personal')
    expect(spaceRefuses(path, true)).toBe(space === undefined)
  })
})
