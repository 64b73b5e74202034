/** The pages that the account tab leads to. Nobody is offered one that would only refuse him. */
import { isAmongModules, PAGES, type Page } from '@/core/pages'
import type { CapabilitySet } from '@/core/team/capabilities'
import { gateFor } from '@/core/team/routeGates'
import type { ModuleId } from '@/core/trade/modules'

type AccountPages = Readonly<Record<'books' | 'business', readonly Page[]>>

type Business = {
  readonly placeDetails: string
  readonly modules: readonly ModuleId[]
  readonly isPersonal?: boolean
}

export function accountPagesFor(
  can: CapabilitySet,
  { placeDetails, modules, isPersonal = false }: Business,
): AccountPages {
  const offered = (group: Page['account']) =>
    PAGES.filter(
      (page) =>
        page.account === group &&
        !gateFor(page.path, can) &&
        isAmongModules(page, modules) &&
        (!isPersonal || page.space !== undefined),
    ).map((page) => (page.path === '/settings/shop' ? { ...page, title: placeDetails } : page))
  return {
    // The lists of money have no gate of their own, but they are the office's and not the building site's.
    books: can.closeAccounts ? offered('books') : [],
    business: offered('business'),
  }
}
