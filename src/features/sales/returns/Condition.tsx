/*
 * Draws one row that tells whether returned goods are sound or damaged, and asks its owner to
 * switch when pressed. It holds no state: `isSound` comes in, and the owner must pass the new
 * value back for the row to change. For damaged goods it adds advice on supplier returns where
 * that module is on.
 */
import { Pressable, StyleSheet } from 'react-native'

import { useHasModule } from '@/store/views/settings'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

/** Whether goods that come back go to the shelf. */
export function Condition({ isSound, onPress }: { isSound: boolean; onPress: () => void }) {
  const { c } = useTheme()
  // Only what is in stock can be sent on to him.
  const returnsToSuppliers = useHasModule('purchaseReturns')
  const look = isSound ? { borderColor: c.ruleSoft } : { borderColor: c.warn, backgroundColor: c.warnSoft }
  return (
    <>
      <Pressable role="button" onPress={onPress} style={[choiceStyles.row, look]}>
        <FlatIcon name={isSound ? 'bag-check' : 'bag-cross'} color={isSound ? c.paid : c.warn} />
        <Text bold grow size={13.5}>
          {isSound ? 'سليم، يعود للمخزون' : 'تالف، لا يعود للمخزون'}
        </Text>
        <Muted size={12}>اضغط للتبديل</Muted>
      </Pressable>
      {!isSound && returnsToSuppliers && (
        <Muted size={12}>ستُرجعه للمورّد؟ اختر «يعود للمخزون» وإن كان تالفًا، ثم سجّل «راجع للمورّد».</Muted>
      )}
    </>
  )
}

/**
 * The device rows of GroupRow are laid out by this too, so a change here shows in both. The
 * minimum height keeps the row large enough to tap.
 */
export const choiceStyles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: TOUCH_TARGET,
    paddingHorizontal: 12,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 10,
  },
})
