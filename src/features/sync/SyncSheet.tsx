import { useWindowDimensions } from 'react-native'

import { CardSheet } from '@/ui/sheets/CardSheet'
import { SheetScrollView } from '@/ui/sheets/SheetScrollView'
import { SyncDetails } from './SyncDetails'

const MOST_OF_THE_WINDOW = 0.82

export function SyncSheet({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const { height } = useWindowDimensions()
  return (
    <CardSheet hasOwnList visible={visible} onClose={onClose} label="المزامنة">
      {/* It often holds no control, and must scroll by the keyboard all the same. */}
      <SheetScrollView tabIndex={0} style={{ maxHeight: height * MOST_OF_THE_WINDOW, outlineWidth: 0 }}>
        <SyncDetails />
      </SheetScrollView>
    </CardSheet>
  )
}
