/*
 * Lists the known trades as radio cards and reports the id of the pressed one; saving and marking
 * it are left to the parent.
 */
import { StyleSheet, View } from 'react-native'

import { BUSINESS_TYPES, type BusinessType } from '@/core/trade/businessTypes'
import { Choice } from '@/features/onboarding/Choice'
import { BUSINESS_TYPE_ICON } from './icons'

/**
 * Without a selected trade, no card is ticked.
 */
type BusinessTypePickerProps = { selected?: BusinessType; onPick: (type: BusinessType) => void }

export function BusinessTypePicker({ selected, onPick }: BusinessTypePickerProps) {
  // Supplies the radiogroup role that Choice expects around it.
  return (
    <View role="radiogroup" aria-label="نوع النشاط" style={styles.cards}>
      {BUSINESS_TYPES.map(({ id, label, example }) => (
        <Choice
          key={id}
          icon={BUSINESS_TYPE_ICON[id]}
          label={label}
          detail={example}
          selected={id === selected}
          onPress={() => onPick(id)}
        />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({ cards: { gap: 8 } })
