import { useMemo } from 'react'

import { claimPreview } from '@/books/projects/claims'
import type { ClaimFigures } from '@/core/projects/contract/claims'
import { useCell } from '@/store/base/cell'
import { useStore } from '@/store/state/snapshot'
import { type ClaimOffer, claimOffer, claimTermsOf } from './formClaim'
import { formFigures } from './formFigures'
import { useHeldForm } from './heldForm'

type Claim = { readonly offer?: ClaimOffer; readonly figures?: ClaimFigures }

/** The claim that the form could be and, while its switch is on, the figures that a save would write. */
export function useClaim(): Claim {
  const form = useCell(useHeldForm())
  const books = useStore()
  return useMemo(() => {
    const offer = claimOffer(form, books)
    if (!offer?.isOn) return { offer }
    const { items, discount, paid } = formFigures(form)
    return { offer, figures: claimPreview({ items, discount, initialPaid: paid }, claimTermsOf(offer)) }
  }, [form, books])
}
