/** The first steps that the open business is offered now. */
import { zonesOf } from '@/core/food/addresses'
import { appRailsOf } from '@/core/money/rails'
import type { CapabilitySet } from '@/core/team/capabilities'
import { businessTypeOf } from '@/core/trade/businessTypes'
import { modulesFor } from '@/core/trade/modules'
import { hideChecklist, useIsChecklistHidden } from '@/features/onboarding/tours/tourState'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { type ViewBooks, viewHook } from '@/store/views/view'
import { contractingChecklist } from './contractingChecklist'
import { foodChecklist, isFoodChecklistType } from './foodChecklist'
import { isNewBy, useOpenedAt } from './newBusiness'
import { RETAIL_CHECKLIST_TYPES, retailChecklist } from './retailChecklist'
import { servicesChecklist } from './servicesChecklist'
import { type ChecklistStep, checklistOpen, mayTake } from './step'
import { wholesaleChecklist } from './wholesaleChecklist'

/**
 * `hide` puts away the checklist of the trade that the business had when this object was made.
 */
export type Checklist = { readonly steps: readonly ChecklistStep[]; readonly hide: () => void }

/** Nothing while a list that the steps ask is loading, and for a trade without first steps. */
function firstStepsOf(books: ViewBooks): readonly ChecklistStep[] | undefined {
  // A list that is still loading is undefined, while an empty one is truthy. So a business without
  // records passes the checks below and gets its steps.
  const { settings, catalog, invoices, purchases } = books
  const type = businessTypeOf(settings)
  const modules = modulesFor(settings)
  const isStocked = catalog && invoices && purchases

  // A shop is what a business counts as until it has chosen. Its steps wait for the choice.
  if (type === 'retail' && settings.businessType !== 'retail') return undefined
  // Three lists are waited for. The others are handed on as they are, even when undefined.
  if (RETAIL_CHECKLIST_TYPES.includes(type)) {
    const { batches, priceLists, workOrders, styles, promotions } = books
    const shelves = { catalog, invoices, purchases, batches, priceLists, workOrders, styles, promotions }
    return isStocked && retailChecklist({ type, modules, ...shelves })
  }
  if (isFoodChecklistType(type)) {
    const { menu, modifierGroups, employees, customers, stockMoves } = books
    // One stock move with a production id is enough. While the moves are loading, this counts as
    // false and does not hold the steps back.
    const produced = Boolean(stockMoves?.some(({ productionId }) => productionId))
    const kitchen = { catalog, menu, modifierGroups, invoices, purchases, employees, customers, produced }
    // Both counts come from the settings, so they need no list to load.
    const [zones, apps] = [zonesOf(settings).length, appRailsOf(settings).length]
    return isStocked && foodChecklist({ type, modules, zones, apps, ...kitchen })
  }
  // This one checks by itself which lists have loaded, and returns undefined until then.
  if (type === 'wholesale') return wholesaleChecklist(modules, books)
  if (type === 'contracting') {
    const { projects, tranches, labourDays, contracts } = books
    const { fundStatements, subcontracts, equipment } = books
    // `contracts`, `fundStatements`, `subcontracts` and `equipment` are not waited for, and may
    // reach the checklist undefined.
    if (!projects || !invoices || !tranches || !labourDays) return undefined
    const work = { tranches, contracts, invoices, fundStatements, labourDays, subcontracts, equipment }
    return contractingChecklist({ modules, projects, ...work })
  }
  // Whatever trade is left over lands here, so a new type without a branch above is treated as a
  // service.
  return servicesChecklist(type, { ...books, modules })
}

/** A seller is offered what he may do of it: the staff and the delivery fees are the owner's affair. */
const useOpenSteps = viewHook((books, openedAt: number, capabilities: CapabilitySet) => {
  // The age is asked first, so the steps of an older business are not worked out at all.
  const steps = isNewBy(books, openedAt) ? firstStepsOf(books) : undefined
  const his = steps?.filter((step) => mayTake(step, capabilities))
  // Judged after the filter: a step that this user cannot open does not keep his list up. If only
  // the purchase is undone and he may not enter one, he sees no checklist. An empty list counts as
  // finished too.
  return his && checklistOpen(his) ? his : undefined
})

export function useChecklist(): Checklist | undefined {
  const capabilities = useCapabilities()
  const steps = useOpenSteps(useOpenedAt(), capabilities)
  // The flag is read and set under the same trade. Hiding the list of one trade therefore says
  // nothing about that of another, should the business change its type.
  const type = businessTypeOf({ businessType: useSetting('businessType') })
  const isHidden = useIsChecklistHidden(type)
  return steps && capabilities.sell && !isHidden ? { steps, hide: () => hideChecklist(type) } : undefined
}
