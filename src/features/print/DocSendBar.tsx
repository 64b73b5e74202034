import { View } from 'react-native'

import { DocTile, DocTiles } from '@/ui/controls/DocTile'
import { Muted } from '@/ui/text/Muted'
import { printStatus } from './printStatus'
import type { Printing } from './usePrinting'

type DocSendBarProps = { printing: Printing; copies?: number; printLabel?: string }

/** The ways to get a document out: onto paper, or as a file. */
export function DocSendBar({ printing, copies = 1, printLabel = 'طباعة' }: DocSendBarProps) {
  const { busy, state, print, share } = printing
  const status = printStatus(state, copies)
  return (
    <View style={{ gap: 8 }}>
      <DocTiles>
        <DocTile
          icon="printer-minimalistic"
          label={printLabel}
          busy={busy === 'print'}
          disabled={Boolean(busy)}
          onPress={print}
        />
        <DocTile
          icon="document-text"
          label="ملف PDF"
          busy={busy === 'share'}
          disabled={Boolean(busy)}
          onPress={share}
        />
      </DocTiles>
      {status && <Muted role="status">{status}</Muted>}
    </View>
  )
}
