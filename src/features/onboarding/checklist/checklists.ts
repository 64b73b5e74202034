/** Which trade gets which first steps. */
import type { BusinessType } from '@/core/trade/businessTypes'
import { isFoodChecklistType } from './foodChecklist'
import { RETAIL_CHECKLIST_TYPES } from './retailChecklist'
import { hasServicesChecklist } from './servicesChecklist'

/**
 * Contracting and wholesale are asked for by name, the rest through the list or check of their own
 * module. A type that none claims, such as 'personal', gets false.
 */
export function hasChecklist(type: BusinessType): boolean {
  return (
    type === 'contracting' ||
    type === 'wholesale' ||
    RETAIL_CHECKLIST_TYPES.includes(type) ||
    hasServicesChecklist(type) ||
    isFoodChecklistType(type)
  )
}
