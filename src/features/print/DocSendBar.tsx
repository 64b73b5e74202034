import { View } from 'react-native'

import type { WaSendKind } from '@/core/messaging/sending'
import type { RecordId } from '@/core/records/record'
import type { SheetPaper } from '@/core/settings/documentDesign'
import { useWaSend } from '@/features/messaging/whatsapp/useWaSend'
import { publicOriginIfSet } from '@/store/service'
import { WhatsAppMark } from '@/ui/brand/marks'
import { DocTile, DocTiles } from '@/ui/controls/DocTile'
import { NoticeRow } from '@/ui/notices/NoticeRow'
import { Muted } from '@/ui/text/Muted'
import { PadBanner } from './PadBanner'
import { RevokeLink } from './PublicLinkActions'
import { printStatus, unsentStatus } from './printStatus'
import type { Printing } from './usePrinting'
import { type LinkedDocument, usePublicLink } from './usePublicLink'

export type SentDocument = {
  readonly kind: WaSendKind | undefined
  readonly id: RecordId
  readonly customerId: RecordId | undefined
}

type DocSendBarProps = {
  printing: Printing
  /** For a document that always goes onto this one, whatever this phone prints on. */
  paper?: SheetPaper
  copies?: number
  printLabel?: string
  /** Said in place of the usual words when the document could not be made ready. */
  failure?: string
  /** Of a document that the web service can send to its customer. */
  wa?: SentDocument
  /** Of a document that may be opened without an account. */
  link?: LinkedDocument & { readonly caption: string }
}

const NO_LINK: LinkedDocument = { kind: 'invoice', docId: undefined }

/** The ways to get a document out: onto paper, as a file, to its customer, or as a link. One at a time. */
export function DocSendBar(props: DocSendBarProps) {
  const { printing, paper, copies = 1, printLabel = 'طباعة', failure, wa, link } = props
  const { busy, state, unsent, print, share } = printing
  const publicLink = usePublicLink(link ?? NO_LINK)
  const whatsapp = useWaSend(wa?.kind, wa?.id, wa?.customerId)
  const isBusy = Boolean(busy) || publicLink.isBusy || whatsapp.busy
  const unprinted = failure && unsentStatus(state, failure)
  const status = unsentStatus(unsent, failure) ?? unprinted ?? printStatus(state, copies)
  return (
    <View style={{ gap: 8 }}>
      <PadBanner paper={paper} />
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
        {whatsapp.available && (
          <DocTile
            mark={(colour) => <WhatsAppMark size={24} color={colour} />}
            label="واتساب"
            busy={whatsapp.busy}
            disabled={isBusy}
            onPress={whatsapp.send}
          />
        )}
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
      <NoticeRow notice={whatsapp.notice} onDismiss={whatsapp.clear} />
      {status && <Muted role="status">{status}</Muted>}
      {publicLink.link && <RevokeLink disabled={publicLink.isBusy} onPress={publicLink.revoke} />}
    </View>
  )
}
