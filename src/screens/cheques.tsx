/*
 * Opens the cheques, with one to clear or a new one begun from the address.
 */
import { useLocalSearchParams } from 'expo-router'

import { Cheques } from '@/features/money/cheques/Cheques'
import type { BegunCheque } from '@/features/money/cheques/useChequeForm'

type ChequesAddress = BegunCheque & { readonly cheque?: string }

export default function ChequesRoute() {
  const { cheque, kind, partyId = '', amount = '' } = useLocalSearchParams<ChequesAddress>()
  // Whatever is not "issued" counts as "received".
  const begun: BegunCheque = { kind: kind === 'issued' ? kind : 'received', partyId, amount }
  // Without a `kind` nothing is begun, even if a party or amount was given.
  return <Cheques toClear={cheque} begun={kind && begun} />
}
