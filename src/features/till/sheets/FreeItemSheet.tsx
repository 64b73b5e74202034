/*
 * Puts an item with a typed price, and a name if one is wanted, on the bill. The name comes from a
 * text input and the price from the keypad; both live in the form and leave it together through
 * onAdd. The sheet closes right after, without waiting for an answer.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { type MoneyAmount, parseMoney } from '@/core/values/money'
import { Button } from '@/ui/controls/Button'
import { Input } from '@/ui/forms/Input'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Keypad } from '@/ui/keypad/Keypad'
import { useKeypadValue } from '@/ui/keypad/useKeypadValue'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { Display } from './Display'

type FreeItemFormProps = {
  decimals: number
  symbol: string
  /** The name may be empty. */
  onAdd: (name: string, price: MoneyAmount) => void
  onClose: () => void
}

type FreeItemSheetProps = FreeItemFormProps & { visible: boolean; round: number }

/** Sells something that is not in the catalogue. */
export function FreeItemSheet({ visible, round, ...form }: FreeItemSheetProps) {
  // A new round remounts the form, so the next item starts with no name and no price.
  return (
    <ExpenseSheet
      visible={visible}
      onClose={form.onClose}
      title="صنف حر"
      description="لما ليس في الأصناف: اكتب السعر، والاسم إن أردته على الإيصال."
    >
      <FreeItemForm key={round} {...form} />
    </ExpenseSheet>
  )
}

function FreeItemForm({ decimals, symbol, onAdd, onClose }: FreeItemFormProps) {
  const { c } = useTheme()
  const [name, setName] = useState('')
  const typed = useKeypadValue()
  // Worked out from the text on each render, because the button stays disabled while it is zero.
  // With three decimals, typing 2 gives 2,000.
  const price = parseMoney(typed.value, decimals)
  const add = () => {
    // Spaces around the name are cut, so a name of spaces alone arrives as an empty one.
    onAdd(name.trim(), price)
    onClose()
  }
  return (
    <>
      <Input
        flow={false}
        aria-label="اسم الصنف"
        placeholder="الاسم (اختياري)"
        returnKeyType="done"
        value={name}
        onChangeText={setName}
      />
      <Display label="السعر" value={typed.value || '0'} suffix={symbol} />
      <Keypad onPress={typed.press} />
      <Button
        disabled={price === 0}
        icon={<LineIcon name="check" color={c.accentInk} />}
        onPress={add}
        style={styles.button}
      >
        أضفه إلى الفاتورة
      </Button>
    </>
  )
}

const styles = StyleSheet.create({ button: { minHeight: 52 } })
