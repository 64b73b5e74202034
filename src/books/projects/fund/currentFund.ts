/** Where a client's fund stands now, for the operations that decide by it. */

import { refuseUntilArrived } from '@/books/frame/arrival'
import { fundInputsOf } from '@/core/projects/fund/fundCostLines'
import { type FundFigures, fundFigures } from '@/core/projects/fund/fundFigures'
import type { Project } from '@/core/projects/project'
import { getData } from '@/store/state/snapshot'
import { PROJECT_LISTS } from '@/store/views/kept/projects'

export function currentFund(project: Project): FundFigures {
  const inputs = fundInputsOf(getData(), project.id)
  return fundFigures(project, inputs.contract, inputs, getData().settings?.decimals)
}

/** A statement worked out from half of the books would take back what earlier ones billed, or bill it again. */
export function refuseWhileFundLoads(): void {
  refuseUntilArrived(PROJECT_LISTS, 'لم تكتمل قراءة حسابات المشروع على هذا الجهاز بعد. حاول بعد لحظة.')
}
