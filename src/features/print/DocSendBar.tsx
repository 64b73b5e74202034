import { View } from 'react-native'

import { publicOriginIfSet } from '@/store/service'
import { DocTile, DocTiles } from '@/ui/controls/DocTile'
import { Muted } from '@/ui/text/Muted'
import { RevokeLink } from './PublicLinkActions'
import { printStatus } from './printStatus'
import type { Printing } from './usePrinting'
import { type LinkedDocument, usePublicLink } from './usePublicLink'

type DocSendBarProps = {
  printing: Printing
  copies?: number
  printLabel?: string
  /** Of a document that may be opened without an account. */
  link?: LinkedDocument & { readonly caption: string }
}

const NO_LINK: LinkedDocument = { kind: 'invoice', docId: undefined }

/** The ways to get a document out: onto paper, as a file, or as a link. One at a time. */
export function DocSendBar({ printing, copies = 1, printLabel = 'طباعة', link }: DocSendBarProps) {
  const { busy, state, print, share } = printing
  const publicLink = usePublicLink(link ?? NO_LINK)
  const isBusy = Boolean(busy) || publicLink.isBusy
  const status = printStatus(state, copies)
  return (
    <View style={{ gap: 8 }}>
      <DocTiles>
        <DocTile
          icon="printer-minimalistic"
          label={printLabel}
          busy={busy === 'print'}
          disabled={isBusy}
          onPress={print}
        />
        <DocTile
          icon="document-text"
          label="ملف PDF"
          busy={busy === 'share'}
          disabled={isBusy}
          onPress={share}
        />
        {link && publicOriginIfSet() !== '' && (
          <DocTile
            icon="link-round"
            label="الرابط"
            busy={publicLink.isBusy}
            disabled={isBusy}
            onPress={() => publicLink.share(link.caption)}
          />
        )}
      </DocTiles>
      {status && <Muted role="status">{status}</Muted>}
      {publicLink.link && <RevokeLink disabled={publicLink.isBusy} onPress={publicLink.revoke} />}
    </View>
  )
}
