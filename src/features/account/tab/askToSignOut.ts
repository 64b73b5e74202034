/*
 * Asks before signing out, with a message built from the state of the write journal. Writes still
 * waiting and writes that were refused each add a sentence, and the sign-out itself runs only from
 * the second button.
 */
import { showAlert } from '@/platform/device/alerts'
import { signOutUser } from '@/store/session/signOut'
import { changesSubject } from '@/store/sync/words'
import { pendingWrites, syncJournal } from '@/store/writes/journal'
import { alertRefusal } from '@/ui/notices/refusals'

/** Changes that are not in the books exist on this device alone, and he must know that before he leaves it. */
export function askToSignOut(): void {
  const unsent = pendingWrites()
  const refused = syncJournal().refused.length
  // A count of zero leaves `false`, which the filter removes. With 0 waiting and 2 refused only
  // the second sentence remains; with neither, the message falls back to the reassuring one.
  const onlyHere = [
    unsent > 0 &&
      `${changesSubject(unsent)} بانتظار الإرسال. ما لم يُرسل يبقى على هذا الجهاز وحده، حتى تدخل منه بحسابك وهو متصل.`,
    refused > 0 &&
      `لم يُحفظ ${changesSubject(refused)} في الدفتر. ما لم يُحفظ يبقى على هذا الجهاز وحده، حتى تعيد إرساله.`,
  ].filter(Boolean)
  // A failed sign-out ends in an alert and not in an unhandled rejection.
  const signOut = () => signOutUser().catch((error) => alertRefusal(error, 'تعذّر تسجيل الخروج'))
  showAlert({
    title: 'تسجيل الخروج؟',
    message: onlyHere.join('\n') || 'دفترك محفوظ، وتجده كما تركته حين تعود.',
    buttons: [
      { text: 'إلغاء', style: 'cancel' },
      { text: 'خروج', style: 'destructive', onPress: signOut },
    ],
  })
}
