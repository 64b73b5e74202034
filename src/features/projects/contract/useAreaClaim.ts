/*
 * Holds the state of a claim billed by the metre: typed fields in, claimed area, gross, preview
 * and warning out. Each render parses the fields again and derives the figures from them, so none
 * can lag behind what is typed. The preview and the save take the same claimed area and
 * percentages, which keeps what is shown in step with what is written.
 */
import { saveAreaClaim } from '@/books/projects/areaClaims'
import { claimPreview } from '@/books/projects/claims'
import {
  type AreaFigures,
  areaClaimGross,
  areaClaimItem,
  areaClaimWarning,
  claimArea,
} from '@/core/projects/contract/areaContract'
import type { ClaimFigures } from '@/core/projects/contract/claims'
import { type ContractTerms, contractHasTerms, contractRecoveryPct } from '@/core/projects/contract/contract'
import { formatPercent, parsePercent, percentText } from '@/core/projects/percents'
import type { Project } from '@/core/projects/project'
import type { RecordId } from '@/core/records/record'
import { NO_DISCOUNT } from '@/core/sales/invoice'
import { isoDay } from '@/core/values/days'
import { parseQty } from '@/core/values/typedNumbers'
import { useStore } from '@/store/state/snapshot'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'

/** The metres typed are those since the last claim, or all that were measured to date. */
export type AreaMode = 'this' | 'toDate'

export type AreaClaimTerms = {
  readonly project: Project
  readonly area: AreaFigures
  /** Null where none was written. */
  readonly contract: ContractTerms | null
}

/** The next claim by the metre as it is typed, and what it comes to. */
export function useAreaClaim({ project, area, contract }: AreaClaimTerms) {
  // The preview reads the books itself.
  useStore()
  const decimals = useSetting('decimals')
  const { isBusy, error, submit } = useSubmit()
  // The contract's percentages only fill in the fields at first; the claim goes by what the fields
  // hold afterwards, so one claim can differ from the contract.
  const agreed = {
    retentionPct: contract?.retentionPct,
    recoveryPct: contract ? contractRecoveryPct(contract, project) : undefined,
  }
  const {
    fields,
    type,
    id: claimId,
  } = useTypedFields(
    () => ({
      mode: 'this' as AreaMode,
      measured: '',
      work: '',
      date: isoDay(),
      retention: percentText(agreed.retentionPct),
      recovery: agreed.recoveryPct === undefined ? '' : formatPercent(agreed.recoveryPct),
    }),
    `area claim ${project.id}`,
  )

  const hasTerms = contractHasTerms(contract ?? undefined, project)
  // Without terms both are a plain 0 and the texts are not read.
  const percents = {
    retentionPct: hasTerms ? parsePercent(fields.retention, agreed.retentionPct) : 0,
    recoveryPct: hasTerms ? parsePercent(fields.recovery, agreed.recoveryPct) : 0,
  }
  const measured = parseQty(fields.measured)
  // One typed number is read in two ways: 120 goes in as `{ area: 120 }` for new metres, or as `{
  // toDate: 120 }` for the running total. When `claimArea` gives no figure the claim is 0, so the
  // lines below needn't handle a missing one.
  const claimed = claimArea(fields.mode === 'this' ? { area: measured } : { toDate: measured }, area) ?? 0

  // Undefined when there is nothing to claim, and also when there are no terms, since then no
  // percentage applies and `gross` already tells the sum.
  const preview = (): ClaimFigures | undefined => {
    if (claimed === 0 || !hasTerms) return undefined
    const work = { items: [areaClaimItem(claimed, area)], discount: NO_DISCOUNT } as const
    return claimPreview(work, { project, ...percents })
  }

  // `claimed` is saved, not the number typed, so a total to date is never billed as if it were all
  // new. `onSaved` gets the id only once the save has succeeded.
  const save = (onSaved: (id: RecordId) => void) =>
    submit(async () => {
      const { work, date } = fields
      onSaved(await saveAreaClaim({ project, area: claimed, work, date, claimId, ...percents }))
    })

  // `isNothingNew` tells an empty field from a used-up measure: 120 typed with 0 claimed gives
  // true, while nothing typed gives false. `preview` is called here, so callers receive figures
  // and not a function.
  return {
    fields,
    type,
    hasTerms,
    claimed,
    gross: areaClaimGross(claimed, area.rate, decimals),
    preview: preview(),
    /** All that was measured is billed already. */
    isNothingNew: measured > 0 && claimed === 0,
    warning: claimed > 0 ? areaClaimWarning(claimed, area) : null,
    isBusy,
    error,
    save,
  }
}

export type AreaClaimForm = ReturnType<typeof useAreaClaim>
