/** What opens behind a document's public link, for somebody who may have no account and has never seen the app. */
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import type { PublicDocument } from '@/core/messaging/publicDocument'
import { VOUCHER_LABEL } from '@/core/parties/vouchers'
import { documentName } from '@/core/sales/invoice'
import type { Paper } from '@/core/settings/documentDesign'
import { isRollPaper } from '@/core/settings/papers'
import { type BusinessSettings, mergeSettings } from '@/core/settings/settings'
import type { PrintMark } from '@/features/print/document'
import type { PrintDoc } from '@/features/print/documents'
import { PaperPreview } from '@/features/print/PaperPreview'
import { usePrinting } from '@/features/print/usePrinting'
import { markWith } from '@/features/print/withMarks'
import { fetchPublicDocument, fetchPublicMark } from '@/store/webService/links'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { LineIcon } from '@/ui/icons/LineIcon'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { AcceptQuote } from './AcceptQuote'
import { BehindLink } from './BehindLink'

/**
 * The document together with its marks after their images were fetched, so that the page draws
 * only once both are there.
 */
type Opened = PublicDocument & { readonly pictures: readonly PrintMark[] }

/**
 * Shown by BehindLink when openDocument gives undefined. A fetch that throws leads to its page
 * with a retry instead.
 */
const CLOSED = 'أبطله صاحبه، أو حُذف المستند، أو نقص منه حرف عند نسخه. اطلب رابطًا جديدًا ممن أرسله إليك.'

/**
 * The arrow passed as open is new on each render, yet it does not load the document again:
 * BehindLink asks on mount and on a retry.
 */
export function PublicDocumentPage({ token }: { token: string }) {
  return (
    <BehindLink open={() => openDocument(token)} closed={CLOSED}>
      {(document) => <Shown document={document} token={token} />}
    </BehindLink>
  )
}

/**
 * Fetches the document first, as its marks tell which pictures to ask for, and then the pictures
 * side by side.
 */
async function openDocument(token: string): Promise<Opened | undefined> {
  // An empty token asks the service nothing and counts as a closed link.
  const document = token ? await fetchPublicDocument(token) : undefined
  if (!document) return undefined
  // Starts one request for each mark without waiting for the one before. A single one that throws
  // makes the whole opening fail, so the document is not shown without that picture.
  const pictures = document.marks.map(async (mark) => markWith(mark, await fetchPublicMark(token, mark.kind)))
  // Promise.all keeps the order of the marks, whichever picture arrives first. The flattening lets
  // markWith answer with a list: an empty one leaves that mark out.
  return { ...document, pictures: (await Promise.all(pictures)).flat() }
}

/** A phone shows the large sheets too small to read. */
const screenPaper = ({ paper }: BusinessSettings): Paper => (isRollPaper(paper) ? paper : 'a5')

/**
 * Preview and print share the same doc and settings, and differ in paper alone. With a sheet that
 * is no roll, the screen shows a5 while the printer gets settings.paper; a roll is the same in
 * both.
 */
function Shown({ document, token }: { document: Opened; token: string }) {
  const { c } = useTheme()
  const { bottom } = useSafeAreaInsets()
  const settings = mergeSettings(document.settings)
  // The fetched pictures take the place of any marks in doc, so they have to come after the
  // spread.
  const doc = { ...document.doc, marks: document.pictures } as PrintDoc
  const { busy, state, print } = usePrinting((target) => ({
    doc,
    settings,
    paper: settings.paper,
    copies: 1,
    target,
  }))
  // The state is an object only in some of its phases, so its type is tested before its kind is
  // read.
  const hasFailed = typeof state === 'object' && state.kind === 'failed'
  return (
    <Screen>
      <PageHeader title={settings.merchantName || 'مستند'} subtitle={nameOf(document.doc)} />
      <PaperPreview
        doc={doc}
        settings={settings}
        paper={screenPaper(settings)}
        style={[styles.paper, { borderColor: c.ruleSoft }]}
      />
      <View style={[styles.foot, { paddingBottom: bottom + 12 }]}>
        <RefusalNote text={hasFailed ? 'تعذّرت الطباعة. حاول مجددًا.' : ''} />
        <AcceptQuote document={document} token={token} />
        <Button
          variant="secondary"
          busy={Boolean(busy)}
          icon={<LineIcon name="printer" color={c.ink} />}
          onPress={print}
        >
          طباعة أو حفظ
        </Button>
      </View>
    </Screen>
  )
}

/**
 * The subtitle under the merchant's name. Of several vouchers the first one names the page: with
 * serial 12 it reads as the label and " #12", without a serial as the label alone, and an empty
 * list gives an empty subtitle.
 */
function nameOf(doc: PublicDocument['doc']): string {
  if (doc.kind === 'invoice') return documentName(doc.invoice)
  if (doc.kind === 'statement') return `كشف حساب ${doc.props.name}`
  const [first] = doc.vouchers
  return first ? `${VOUCHER_LABEL[first.variant]}${first.serial ? ` #${first.serial}` : ''}` : ''
}

/**
 * The paper takes the height that the foot leaves over, so a refusal or the button to accept makes
 * the preview shorter instead of pushing the foot off the screen.
 */
const styles = StyleSheet.create({
  paper: { flex: 1, borderTopWidth: 1, borderBottomWidth: 1 },
  foot: { gap: 8, paddingHorizontal: 16, paddingTop: 12 },
})
