/*
 * Builds the page on which a person ends the account, in the order he should read it: a copy of
 * the books first, then what will be lost, then the typed word that sets the deletion off. The
 * open business decides the first card and whether the losses can name exact counts. The parts
 * share no state; each reads the session and the shops through hooks. Control leaves through
 * Confirmation, which ends the account and only then goes to the sign-in page.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { isolate } from '@/core/values/arabicText'
import { messageOf } from '@/core/values/refusal'
import { useSession } from '@/store/session/session'
import { chooseShop } from '@/store/session/switching'
import { useLedgerCounts } from '@/store/views/lists'
import { useShops } from '@/store/views/shops'
import { accountError } from '@/store/webService/account'
import { useStaffOnly } from '@/store/webService/useStaffOnly'
import { Button } from '@/ui/controls/Button'
import { refusalText } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { CopyFirst } from './CopyFirst'
import { endAccount } from './endAccount'
import { lossesOf } from './losses'
import { TypedConfirmation } from './TypedConfirmation'
import { WhatGoes } from './WhatGoes'

/**
 * Shown in the question and as placeholder, and compared after trimming, so stray spaces around
 * the word still count as a match.
 */
const CONFIRM_WORD = 'حذف'

/** Says plainly what will be lost, and deletes the account once its owner has typed the word. */
export function CloseAccount() {
  // Stays undefined for an account without an e-mail, and the closing line then speaks of this
  // device instead.
  const email = useSession().user?.email
  const { isOwnShop } = useShops()
  return (
    <Screen>
      <PageHeader back title="حذف الحساب" />
      <ColumnScroll underHeader>
        <View style={styles.cards}>
          {isOwnShop ? <CopyFirst /> : <BooksOfOthers />}
          <Losses />
          <Confirmation />
          <Muted
            size={12}
            align="center"
          >{`سيُحذف الحساب المرتبط بـ ${email ? isolate(email) : 'هذا الجهاز'}.`}</Muted>
        </View>
      </ColumnScroll>
    </Screen>
  )
}

function BooksOfOthers() {
  const { user } = useSession()
  // A staff account has no book of its own to open.
  const ownShop = useStaffOnly() ? undefined : user?.uid
  // A uid here means that he is no staff member but has somebody else's business open. Choosing
  // his own uid as the shop opens his own book; once useShops reports it as his, CloseAccount
  // shows CopyFirst in place of this card.
  return (
    <Card style={styles.card}>
      <Text role="heading" aria-level={2} bold>
        دفتر كل نشاط يبقى لصاحبه
      </Text>
      {ownShop ? (
        <>
          <Muted>
            أنت الآن في نشاط غيرك، والنسخة تُؤخذ من دفتر النشاط المفتوح. افتح نشاطك أولًا إن أردت نسخة منه.
          </Muted>
          <Button variant="secondary" onPress={() => chooseShop(ownShop)}>
            افتح نشاطك
          </Button>
        </>
      ) : (
        <Muted>
          ما سجّلته في أنشطة غيرك يبقى فيها، ونسخة دفترها يأخذها أصحابها. الذي ينتهي هنا هو حسابك أنت وعضويتك
          فيها.
        </Muted>
      )}
    </Card>
  )
}

function Losses() {
  const userUid = useSession().user?.uid
  const { shops, isOwnShop } = useShops()
  const counts = useLedgerCounts()
  const isStaff = useStaffOnly()
  // The counts belong to whichever business is open, so they are passed on only when it is his
  // own. Otherwise lossesOf would give another owner's documents as his loss; without counts it
  // falls back to a line with no numbers.
  return <WhatGoes lines={lossesOf({ isStaff, userUid, shops, counts: isOwnShop ? counts : undefined })} />
}

function Confirmation() {
  const close = async () => {
    // Rejects when the service refuses the deletion, so the navigation below is skipped and the
    // failure reaches describe. The page is replaced, not pushed, so that going back does not lead
    // here again.
    await endAccount()
    router.replace('/signin')
  }
  return (
    <TypedConfirmation
      asked={CONFIRM_WORD}
      placeholder={CONFIRM_WORD}
      confirms={(typed) => typed.trim() === CONFIRM_WORD}
      action="احذف حسابي نهائيًا"
      describe={(failure) => refusalText(failure, accountError(messageOf(failure)))}
      onConfirm={close}
    />
  )
}

const styles = StyleSheet.create({
  cards: { gap: 14 },
  card: { gap: 10 },
})
