/*
 * Draws the button for further options on an order, naming the order's number in its label so that
 * buttons on neighbouring orders can be told apart.
 */
import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon } from '@/ui/icons/LineIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'

export function MoreButton({ orderNumber, onPress }: { orderNumber: string; onPress: () => void }) {
  const { c } = useTheme()
  return (
    <IconButton label={`خيارات الطلب ${orderNumber}`} onPress={onPress}>
      <LineIcon name="more" size={20} stroke={3} color={c.inkSoft} />
    </IconButton>
  )
}
