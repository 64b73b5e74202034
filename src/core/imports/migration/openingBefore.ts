/** What the opening figures return to when a move from an older system is taken back, whole or one step of it. */
import type { WrittenOpening } from '@/core/money/openingBalances'
import type { MigrationRecord, MigrationStep } from '@/core/settings/areaSettings'

export type OpeningUndo = {
  /** Goods without a value are told by the products again. */
  readonly changes: Partial<WrittenOpening>
  /** What each part is called. */
  readonly restored: readonly string[]
}

export function openingBefore(
  opening: WrittenOpening | undefined,
  { openingPrior, stockSet }: Pick<MigrationRecord, 'openingPrior' | 'stockSet'>,
  step?: MigrationStep,
): OpeningUndo {
  if (!opening) return { changes: {}, restored: [] }
  const covers = (part: MigrationStep) => step === undefined || step === part
  const { date, cash = 0, bank = 0, stock, wallets, banks } = openingPrior ?? {}
  const parts: (readonly [name: string, Partial<WrittenOpening>])[] = []
  if (covers('start') && date && date !== opening.date) parts.push(['يوم البداية', { date }])
  // A value that was typed in since is not the move's to take back.
  if (covers('products') && stockSet !== undefined && opening.stock === stockSet) {
    parts.push(['قيمة البضاعة', { stock }])
  }
  if (covers('money')) {
    const money = {
      cash,
      bank,
      ...(opening.wallets && { wallets: { ...emptied(opening.wallets), ...wallets } }),
      ...(opening.banks && { banks: { ...emptied(opening.banks), ...banks } }),
    }
    parts.push(['النقدية والمصارف', money])
  }
  return {
    changes: Object.assign({}, ...parts.map(([, change]) => change)),
    restored: parts.map(([name]) => name),
  }
}

/** A merge keeps what is not named, so each is named. */
function emptied(amounts: Readonly<Record<string, number>>): Record<string, number> {
  return Object.fromEntries(Object.keys(amounts).map((id) => [id, 0]))
}
