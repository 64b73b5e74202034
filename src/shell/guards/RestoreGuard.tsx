/*
 * Decides from three sources which page, if any, covers the app during a restore: the mark in the
 * settings of the business, the note kept for this shop, and the state of the work running in this
 * app. The cases are tried in order: at work, stopped here, under way elsewhere, ended. The first
 * that fits wins, and with none the pages stay open. The pages lead on through retryRestore, a new
 * restore from a file, another business, or clearing the note.
 */
import type { PropsWithChildren, ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { RestoreMark } from '@/core/settings/settings'
import { formatCount } from '@/core/values/counted'
import { SignOutLink } from '@/features/account/phone/SignOutLink'
import { thisDevice } from '@/store/base/thisDevice'
import { chooseShop } from '@/store/session/switching'
import { useShopState } from '@/store/state/shopState'
import { useData } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { useShops } from '@/store/views/shops'
import { isRestored } from '@/store/writes/replacingBooks'
import {
  noteRestore,
  type RestoreEnd,
  restoreNote,
  retryRestore,
  useRestoreAtWork,
} from '@/store/writes/restoreNote'
import { ShareBar } from '@/ui/charts/ShareBar'
import { Button } from '@/ui/controls/Button'
import { TextLink } from '@/ui/forms/TextLink'
import { Icon3D, type PictureName } from '@/ui/icons/Icon3D'
import { alertRefusal } from '@/ui/notices/refusals'
import { Covered } from '@/ui/page/Covered'
import { Screen } from '@/ui/page/Screen'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * Lies over every page while a backup takes the place of the open business's books, on every phone of it: whatever
 * was saved then would be lost. Afterwards it tells how a restore ended that had been cut off.
 */
export function RestoreGuard({ children }: PropsWithChildren) {
  const { activeShopUid: shop } = useShopState()
  const mark = useSetting('restoring')
  const { wipeLedger } = useCapabilities()
  const { hasBegun, stoppedBy } = useRestoreAtWork()
  // A start in the middle of a restore may take a while to read its mark.
  const isUnread = useData((books) => !books.settings && isRestored(books))
  // Without an open shop there is no note to look up. Otherwise it is either 'laid' or one of the
  // two ends.
  const note = shop && restoreNote(shop)

  let page: ReactNode
  // All three must hold for this device to count as the one that carries the restore on. If the
  // mark names this device but its note is not 'laid', the case falls through to Elsewhere, which
  // can offer to begin again from a file.
  const isHere = mark?.device === thisDevice() && note === 'laid' && wipeLedger
  // Work that has begun counts before its mark is there, so AtWork must cope with an undefined
  // mark. The next branch is reached only with a stop reason, as isHere without one is caught
  // here. Ended comes last because its note matters only once the mark has gone; a note still
  // 'laid' without a mark covers nothing.
  if (hasBegun || isUnread || (isHere && !stoppedBy)) page = <AtWork mark={mark} />
  else if (isHere) page = <Stopped reason={stoppedBy ?? ''} />
  else if (mark) page = <Elsewhere mark={mark} />
  else if (shop && note && note !== 'laid')
    page = <Ended end={note} onClose={() => noteRestore(shop, undefined)} />
  return <Covered by={page}>{children}</Covered>
}

/**
 * Keyed by what the mark is heading to: the backup, or the books as they were before it. Without a
 * mark the title of the backup is used.
 */
const TITLES = { backup: 'تُستعاد نسختك الاحتياطية', before: 'نعيد دفترك كما كان' } as const

function AtWork({ mark }: { mark: RestoreMark | undefined }) {
  return (
    <Notice
      picture="folder"
      title={TITLES[mark?.to ?? 'backup']}
      body="أبقِ التطبيق مفتوحًا. إن أُغلق، أكملنا من حيث توقفنا حين تفتحه."
    >
      <Progress mark={mark} />
    </Notice>
  )
}

/**
 * The reason comes first in the body, followed by the assurance that the file and the earlier
 * books are kept.
 */
function Stopped({ reason }: { reason: string }) {
  return (
    <Notice
      picture="locker"
      title="توقفت الاستعادة"
      body={`${reason} لم يضع شيء: الملف ونسخة من دفترك السابق محفوظان على هذا الجهاز.`}
    >
      <Button onPress={retryRestore} style={styles.action}>
        حاول مجددًا
      </Button>
      <OtherWays />
    </Notice>
  )
}

/**
 * The restore cannot be retried from here. Only a user who may wipe the ledger is offered a fresh
 * one from a file, for when the other device is lost.
 */
function Elsewhere({ mark }: { mark: RestoreMark }) {
  const { wipeLedger } = useCapabilities()
  return (
    <Notice
      picture="locker"
      title="تُستعاد نسخة احتياطية لهذا النشاط"
      body="لا يُحفظ فيه شيء حتى تكتمل على الجهاز الذي بدأها. يفتح الدفتر هنا وحده بعدها."
    >
      <Progress mark={mark} />
      {wipeLedger && <TextLink label="ضاع ذلك الجهاز؟ استعد من ملف هنا" onPress={restoreHere} />}
      <OtherWays />
    </Notice>
  )
}

/**
 * Typed by RestoreEnd, so a new kind of end does not compile until it has its words.
 */
const ENDS: Readonly<Record<RestoreEnd, { title: string; body: string }>> = {
  restored: {
    title: 'اكتملت الاستعادة',
    body: 'توقفت استعادة نسختك الاحتياطية قبل أن تنتهي، فأكملناها. دفترك الآن كما في الملف.',
  },
  returned: {
    title: 'عاد دفترك كما كان',
    body: 'تعذّر إكمال استعادة نسختك الاحتياطية، فأعدنا دفترك كما كان قبلها. لم يضع منه شيء.',
  },
}

/**
 * Closing clears the note for this shop, and with it the reason for the page. Until then it would
 * be shown again at the next start.
 */
function Ended({ end, onClose }: { end: RestoreEnd; onClose: () => void }) {
  return (
    <Notice picture={end === 'restored' ? 'tick' : 'folder'} {...ENDS[end]}>
      <Button onPress={onClose} style={styles.action}>
        افتح الدفتر
      </Button>
    </Notice>
  )
}

/** Before there is anything to count, an empty track says that the work has begun. */
function Progress({ mark }: { mark: RestoreMark | undefined }) {
  const { c } = useTheme()
  // A missing mark counts as nothing written of an unknown total.
  const { written = 0, records = 0 } = mark ?? {}
  // With 50 of 200 written the bar stands at 0.25 and the text gives both numbers. While the total
  // is 0 there is no bar, which also avoids dividing by zero, and no upper value is announced.
  // Should more be written than was counted, the bar stops at 1.
  return (
    <View
      role="progressbar"
      aria-label="تقدّم الاستعادة"
      aria-valuemin={0}
      aria-valuemax={records || undefined}
      aria-valuenow={written}
      style={styles.progress}
    >
      {records > 0 && <ShareBar share={Math.min(1, written / records)} colour={c.accent} />}
      <Muted size={12.5} align="center">
        {written > 0
          ? `${formatCount(written)}${records > 0 ? ` من ${formatCount(records)}` : ''}`
          : 'جارٍ التجهيز…'}
      </Muted>
    </View>
  )
}

/** Only this business is closed, and not the user's other ones. */
function OtherWays() {
  const { shops, activeShopUid } = useShops()
  return (
    <>
      {shops
        .filter(({ uid }) => uid !== activeShopUid)
        .map(({ uid, name }) => (
          <TextLink key={uid} label={`افتح «${name}»`} onPress={() => chooseShop(uid, name)} />
        ))}
      <SignOutLink />
    </>
  )
}

type NoticeProps = PropsWithChildren<{ picture: PictureName; title: string; body: string }>

/**
 * The common frame of the four pages. Title and body form a live region, so a change from one
 * state to another is read out; the buttons given as children stay outside it.
 */
function Notice({ picture, title, body, children }: NoticeProps) {
  return (
    <Screen style={[StyleSheet.absoluteFill, styles.page]}>
      <Icon3D name={picture} size={104} />
      <View role="status" aria-live="polite" style={styles.words}>
        <Text role="heading" aria-level={1} bold size={20} align="center">
          {title}
        </Text>
        <Muted size={14} align="center">
          {body}
        </Muted>
      </View>
      {children}
    </Screen>
  )
}

/** What a restore needs is loaded only when it is asked for. */
async function restoreHere(): Promise<void> {
  // The import stands inside the try as well, because loading the script can fail just as reading
  // the file can. The link does not wait for the promise, so an error must be dealt with here.
  try {
    const { restoreFromHere } = await import('@/features/imports/backup/restoreFromHere')
    await restoreFromHere()
  } catch (error) {
    alertRefusal(error, 'تعذّرت قراءة الملف')
  }
}

const styles = StyleSheet.create({
  page: { alignItems: 'center', justifyContent: 'center', gap: 14, padding: 24 },
  words: { gap: 6, maxWidth: 360 },
  progress: { width: '100%', maxWidth: 280, gap: 6 },
  action: { minWidth: 180 },
})
