/** The pages that the account tab leads to. Nobody is offered one that would only refuse him. */
import { type AccountGroup, isAmongModules, PAGES, type Page } from '@/core/pages'
import type { CapabilitySet } from '@/core/team/capabilities'
import { gateFor } from '@/core/team/routeGates'
import type { ModuleId } from '@/core/trade/modules'

export type PageGroup = { readonly title: string; readonly pages: readonly Page[] }

type Business = {
  readonly placeDetails: string
  readonly modules: readonly ModuleId[]
  readonly isPersonal?: boolean
}

export function accountPagesFor(
  can: CapabilitySet,
  { placeDetails, modules, isPersonal = false }: Business,
): readonly PageGroup[] {
  const titles = new Map([
    ['/settings/shop', placeDetails],
    ['/settings/delete-business', 'حذف المساحة'],
  ])
  const offered = (group: AccountGroup) =>
    PAGES.filter(
      (page) =>
        [page.account].flat().includes(group) &&
        !gateFor(page.path, can) &&
        isAmongModules(page, modules) &&
        (!isPersonal || page.space !== undefined),
    ).map((page) => ({ ...page, title: titles.get(page.path) ?? page.title }))
  const groups = isPersonal
    ? [
        { title: 'ماليتي', pages: [...offered('wallet'), ...offered('books')] },
        { title: 'المساحة', pages: offered('space') },
      ]
    : [
        // The lists of money have no gate of their own, but they are the office's and not the building site's.
        { title: 'الدفتر', pages: can.closeAccounts ? offered('books') : [] },
        { title: 'النشاط', pages: offered('business') },
      ]
  return groups.filter(({ pages }) => pages.length > 0)
}
