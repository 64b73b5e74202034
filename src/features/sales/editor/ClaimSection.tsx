import { useAdvance } from '@/store/views/holds'
import { useSetting } from '@/store/views/settings'
import { changeForm } from '@/ui/forms/heldForm'
import { ClaimBlock } from './ClaimBlock'
import { useHeldForm } from './heldForm'
import { useClaim } from './useClaim'

/** The claim's panel on the open form. Nothing unless it is a new sale for one of its customer's projects. */
export function ClaimSection() {
  const held = useHeldForm()
  const symbol = useSetting('currencySymbol')
  const { offer, figures } = useClaim()
  const advance = useAdvance(offer?.project)
  if (!offer) return null
  return (
    <ClaimBlock
      on={offer.isOn}
      onOn={(claimOn) => changeForm(held, { claimOn })}
      taxOn={offer.hasTax}
      retentionPct={offer.retentionText}
      onRetentionPct={(retentionText) => changeForm(held, { retentionText })}
      recoveryPct={offer.recoveryText}
      onRecoveryPct={(recoveryText) => changeForm(held, { recoveryText })}
      figures={figures}
      advanceLeft={advance?.left ?? 0}
      decimals={held.get().decimals}
      symbol={symbol}
    />
  )
}
