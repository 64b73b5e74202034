/** Claims of a project that is priced by the square metre: the area done since the last one, at the agreed price. */
import { type AreaFigures, areaClaimItem, areaFigures } from '@/core/projects/contract/areaContract'
import type { Project } from '@/core/projects/project'
import { cleanText, type RecordId } from '@/core/records/record'
import { type IsoDay, isoDay } from '@/core/values/days'
import { isPositive } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { type ClaimTerms, saveClaim } from './claims'
import { projectSale } from './projectSale'

export type AreaClaimInput = ClaimTerms & {
  /** In square metres. */
  readonly area: number
  /** What was built. */
  readonly work?: string
  readonly date?: IsoDay
  readonly dueDate?: IsoDay
  readonly notes?: string
}

/** Null for a project that is not priced by the metre. */
export function currentArea(project: Project): AreaFigures | null {
  const { invoices, settings } = getData()
  return areaFigures(project, invoices, settings?.decimals)
}

/** Gives the id of the new sale. */
export async function saveAreaClaim(input: AreaClaimInput): Promise<RecordId> {
  const { project, area, work, date = isoDay(), dueDate, notes, ...terms } = input
  const figures = currentArea(project)
  if (!figures) {
    throw new LedgerRefusal('هذا المشروع ليس بالمتر. اختر «بالمتر» في ملف المشروع واكتب المساحة وسعر المتر.')
  }
  if (!isPositive(area)) throw new LedgerRefusal('اكتب المساحة المنجزة بالمتر المربع.')
  if (isPositive(getData().settings?.defaultTaxRate)) {
    throw new LedgerRefusal('لا يمكن كتابة المستخلص مع الضريبة حاليًا.')
  }
  const claim = projectSale(project, areaClaimItem(area, figures, work), { date, dueDate })
  return saveClaim({ ...claim, notes: cleanText(notes) }, { project, ...terms })
}
