/*
 * Shows a card with a picker of customers or suppliers, depending on the kind of the cheque. The
 * choice stays in the card until the button confirms it; in the register, `onChoose` then adds the
 * party to the clearing, which opens the payment sheet.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import type { ChequeKind } from '@/core/money/cheques'
import type { RecordId } from '@/core/records/record'
import { Button } from '@/ui/controls/Button'
import { Card } from '@/ui/page/Card'
import { Picker } from '@/ui/pickers/Picker'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { CHEQUE_PARTY, usePartyOptions } from './chequeParties'

type PartyChooserProps = { kind: ChequeKind; onChoose: (partyId: RecordId) => void; onClose: () => void }

/** Asks whose account takes the money of a cheque that names nobody of the books. */
export function PartyChooser({ kind, onChoose, onClose }: PartyChooserProps) {
  // The empty string stands for no choice yet and keeps the button disabled, so `onChoose` is not
  // pressed with an empty id.
  const [partyId, setPartyId] = useState('')
  const options = usePartyOptions(kind)
  const { label, missing } = CHEQUE_PARTY[kind]
  return (
    <Card style={styles.card}>
      <Text role="heading" aria-level={2} bold size={16}>
        على حساب من؟
      </Text>
      <Muted>{missing}</Muted>
      <Picker title={label} value={partyId} options={options} onChange={setPartyId} flow={false} />
      <Button disabled={!partyId} onPress={() => onChoose(partyId)}>
        متابعة إلى الدفعة
      </Button>
      <Button variant="ghost" onPress={onClose}>
        إلغاء
      </Button>
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 10 } })
