/*
 * Shows a sheet with the user's businesses and, below them, rows that lead to his profile,
 * settings, a further business, his wallet and the team page. Which rows appear follows from the
 * space he is in, his capabilities and what `businessToStart` answers. The sheet holds no state of
 * its own: the caller decides whether it is visible, and the rows report back through `onClose`.
 */
import { type Href, router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { localPhone } from '@/core/values/localPhone'
import { useOpenPersonal } from '@/features/personal/intro/useOpenPersonal'
import { useDemo } from '@/store/demo/demoMode'
import { useSession } from '@/store/session/session'
import { chooseShop } from '@/store/session/switching'
import { useCapabilities } from '@/store/team/capabilities'
import { useInPersonalSpace } from '@/store/views/personal'
import { useWords } from '@/store/views/settings'
import { useShops } from '@/store/views/shops'
import { useStaffOnly } from '@/store/webService/useStaffOnly'
import { Group } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { Text } from '@/ui/text/Text'
import { BusinessList } from './BusinessList'
import { businessToStart } from './identity'

type ShopSwitcherProps = { visible: boolean; onClose: () => void }

/** The way between the businesses of one account, and to a further one. */
export function ShopSwitcher({ visible, onClose }: ShopSwitcherProps) {
  // With one business there is nothing to choose between, so the list is left out and the title
  // speaks of the account instead. The list appears from the second business on.
  const hasMany = useShops().shops.length > 1
  const title = hasMany ? 'أنشطتك' : 'الحساب والنشاط'
  return (
    <CardSheet visible={visible} onClose={onClose} label={title}>
      <View style={styles.body}>
        <Text role="heading" aria-level={2} bold size={18}>
          {title}
        </Text>
        {hasMany && <BusinessList onDone={onClose} />}
        <AccountRows onClose={onClose} />
      </View>
    </CardSheet>
  )
}

function AccountRows({ onClose }: Pick<ShopSwitcherProps, 'onClose'>) {
  // The profile hint takes the email, else the phone number, else a fixed sentence. `||` lets an
  // empty text fall through just as a missing one does.
  const { user } = useSession()
  const { shops, ownHidden, isOwnShop } = useShops()
  const { manageSettings } = useCapabilities()
  const { placeDetails } = useWords()
  const isInBusiness = !useInPersonalSpace()
  // The wallet row hands `onClose` to `wallet.open` instead of calling it itself, and is disabled
  // while the wallet is busy.
  const wallet = useOpenPersonal()
  // One answer governs three rows. 'new' offers a further business and, inside a business, the
  // wallet; 'own' offers only the return to his hidden one; undefined, as for staff-only accounts
  // and the demo, offers none of them. A cashier whose own business is hidden and not in the list
  // gets 'own'.
  const toStart = businessToStart(
    { shops, ownHidden, userUid: user?.uid },
    { staffOnly: useStaffOnly(), isDemo: useDemo() },
  )

  // Builds the press handler and does not navigate by itself: `open('/team')` returns a function
  // that closes the sheet first and then pushes the page.
  const open = (page: Href) => () => {
    onClose()
    router.push(page)
  }

  // A user's first business has his own uid, so choosing that uid brings it back. No page is
  // pushed; the sheet just closes over the business now chosen.
  const startOwn = () => {
    if (user) chooseShop(user.uid)
    onClose()
  }

  // The profile row has no condition, so it always comes first, and every later row can carry
  // `divided` whichever of the others are missing.
  return (
    <Group>
      <Row
        icon="user-rounded"
        label="ملفي الشخصي"
        hint={user?.email || localPhone(user?.phoneNumber ?? '') || 'اسمك كما يظهر على مستنداتك'}
        onPress={open('/settings/profile')}
      />
      {isInBusiness && manageSettings && (
        <Row
          divided
          icon="shop-2"
          label={placeDetails}
          hint="الاسم والشعار والهاتف، ونوع النشاط"
          onPress={open('/settings/shop')}
        />
      )}
      {!isInBusiness && (
        <Row
          divided
          icon="pen-new-square"
          label="اسم المساحة"
          hint="كما يظهر هنا وأعلى الرئيسية"
          onPress={open('/personal/name')}
        />
      )}
      {toStart === 'new' && (
        <Row
          divided
          icon="buildings-2"
          label="نشاط جديد"
          hint="دفتر منفصل على حسابك نفسه، لا يختلط بأنشطتك الأخرى."
          onPress={open('/start-business')}
        />
      )}
      {toStart === 'new' && isInBusiness && (
        <Row
          divided
          icon="wallet-money"
          label="محفظتي"
          hint={walletHint(wallet)}
          disabled={wallet.busy}
          onPress={() => wallet.open(onClose)}
        />
      )}
      {toStart === 'own' && (
        <Row
          divided
          icon="case-round"
          label="ابدأ نشاطك الخاص"
          hint="دفتر منفصل باسمك، لا يختلط بما تعمل فيه الآن."
          onPress={startOwn}
        />
      )}
      {isInBusiness && (
        <Row
          divided
          icon="link-round"
          label="انضم إلى نشاط برمز دعوة"
          hint={isOwnShop ? 'أو ادعُ من يعمل معك إلى فريقك.' : 'برمز من صاحب النشاط.'}
          onPress={open('/team')}
        />
      )}
    </Group>
  )
}

/**
 * Being busy outranks the rest. Otherwise the text depends on `has`, and only the one for a user
 * without a wallet also mentions savings goals.
 */
function walletHint({ busy, has }: Pick<ReturnType<typeof useOpenPersonal>, 'busy' | 'has'>): string {
  if (busy) return 'جارٍ فتحها…'
  return has
    ? 'مصروفك ودخلك وميزانيتك، منفصلة عن أنشطتك.'
    : 'مصروفك ودخلك وميزانيتك وأهداف ادخارك، منفصلة عن أنشطتك.'
}

const styles = StyleSheet.create({ body: { gap: 12, paddingBottom: 8 } })
