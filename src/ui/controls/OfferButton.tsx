import { StyleSheet } from 'react-native'

import { LineIcon } from '@/ui/icons/LineIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { Button } from './Button'

type OfferButtonProps = { children: string; onPress: () => void }

/** Stands in a row for a field that few need, until somebody wants it. */
export function OfferButton({ children, onPress }: OfferButtonProps) {
  const { c } = useTheme()
  return (
    <Button
      variant="ghost"
      icon={<LineIcon name="plus" size={14} color={c.inkSoft} />}
      onPress={onPress}
      style={[styles.offer, { borderColor: c.rule }]}
    >
      {children}
    </Button>
  )
}

const styles = StyleSheet.create({
  offer: { flex: 1, paddingHorizontal: 8, borderWidth: 1, borderStyle: 'dashed' },
})
