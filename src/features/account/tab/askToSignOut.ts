import { showAlert } from '@/platform/device/alerts'
import { signOutUser } from '@/store/session/signOut'
import { changesSubject } from '@/store/sync/words'
import { pendingWrites } from '@/store/writes/journal'
import { alertRefusal } from '@/ui/notices/refusals'

/** Changes that have not been sent exist on this device alone, and he must know that before he leaves it. */
export function askToSignOut(): void {
  const unsent = pendingWrites()
  const signOut = () => signOutUser().catch((error) => alertRefusal(error, 'تعذّر تسجيل الخروج'))
  showAlert({
    title: 'تسجيل الخروج؟',
    message:
      unsent > 0
        ? `${changesSubject(unsent)} بانتظار الإرسال. ما لم يُرسل يبقى على هذا الجهاز وحده، حتى تدخل منه بحسابك وهو متصل.`
        : 'دفترك محفوظ، وتجده كما تركته حين تعود.',
    buttons: [
      { text: 'إلغاء', style: 'cancel' },
      { text: 'خروج', style: 'destructive', onPress: signOut },
    ],
  })
}
