/** On a customer's page: by which prices he buys, and the routes on which he is visited. */
import { router } from 'expo-router'
import { View } from 'react-native'

import { setCustomerPriceGroup } from '@/books/wholesale/prices'
import { groupListOf, type PriceList, specialListOf } from '@/core/catalogue/priceLists'
import type { CustomerRecord } from '@/core/parties/parties'
import { cleanText } from '@/core/records/record'
import { daysWords, routesOfCustomer, type SalesRoute } from '@/core/wholesale/reps'
import { useMayManageCatalogue } from '@/features/catalogue/useMayManageCatalogue'
import { pricedWords } from '@/features/wholesale/prices/pricedWords'
import { openSpecialPrices } from '@/features/wholesale/prices/priceListPages'
import { useCapabilities } from '@/store/team/capabilities'
import { usePriceLists } from '@/store/views/prices'
import { useHasModule } from '@/store/views/settings'
import { useRoutes } from '@/store/views/wholesale'
import { alertRefusal } from '@/ui/notices/refusals'
import { Picker } from '@/ui/pickers/Picker'
import { Group, Section } from '@/ui/settings/Group'
import { Row, Stacked } from '@/ui/settings/rows'

type CustomerProps = { customer: CustomerRecord }

/**
 * The two parts are decided apart, each by its own module. The prices wait until the lists have
 * loaded, but an empty array still counts as loaded, so a business without lists gets that section
 * too. The routes are left out altogether when the customer is on none.
 */
export function CustomerWholesale({ customer }: CustomerProps) {
  const hasLists = useHasModule('priceTiers')
  const hasRoutes = useHasModule('salesReps')
  const lists = usePriceLists()
  const routes = routesOfCustomer(useRoutes(), customer.id)
  return (
    <>
      {hasLists && lists && <Prices customer={customer} lists={lists} />}
      {hasRoutes && routes.length > 0 && <Routes routes={routes} />}
    </>
  )
}

/**
 * Labels the option whose value is the empty string as well as the read-only row, so both say the
 * same of a customer without a list.
 */
const NO_LIST = 'بدون قائمة (سعر البيع)'

type PricesProps = CustomerProps & { lists: readonly PriceList[] }

function Prices({ customer, lists }: PricesProps) {
  const mayChange = useMayManageCatalogue()
  // The special lists come in the same array, as the lookup two lines down shows, and must not be
  // offered as a group to choose.
  const groups = lists.filter(({ kind }) => kind === 'group')
  const own = groupListOf(customer, lists)
  const special = specialListOf(customer.id, lists)
  const group = cleanText(customer.group)
  // Speaks up when the customer carries a group name but no list was found for it. A customer with
  // no group at all gets no hint, as having no list is then expected.
  const hint = group && !own ? `الفئة «${group}» ليست لها قائمة أسعار` : undefined

  // An empty name stands for no list, on both sides of the comparison. With no list of his own,
  // choosing the first option compares '' with '' and writes nothing; choosing another name saves
  // it, and a refusal ends in an alert.
  const choose = (name: string) => {
    if (name !== (own?.name ?? ''))
      setCustomerPriceGroup(customer.id, name).catch((error) => alertRefusal(error))
  }
  // The picker needs both the right to change and at least one group list; otherwise the same fact
  // stands in a plain row. Whoever may change prices gets the way to special prices even before
  // there are any, while others see that row just when such a list exists.
  return (
    <View>
      <Section>قائمة الأسعار</Section>
      <Group>
        {mayChange && groups.length > 0 ? (
          <Stacked label="قائمة الأسعار" hint={hint}>
            <Picker
              title="قائمة الأسعار"
              flow={false}
              value={own?.name ?? ''}
              options={[
                { value: '', label: NO_LIST },
                ...groups.map(({ name }) => ({ value: name, label: name })),
              ]}
              onChange={choose}
            />
          </Stacked>
        ) : (
          <Row label="قائمة الأسعار" value={own?.name ?? NO_LIST} hint={hint} />
        )}
        {mayChange && (
          <Row
            divided
            label="أسعار خاصة"
            hint={special ? pricedWords(special) : 'أسعار لهذا الزبون وحده، تسبق قائمته'}
            onPress={() => openSpecialPrices(customer.id)}
          />
        )}
        {!mayChange && special && <Row divided label="أسعار خاصة" value={pricedWords(special)} />}
      </Group>
    </View>
  )
}

/**
 * Takes a list that is already cut down to this customer's routes. Blank parts drop out of the
 * hint before joining, so a route without a rep shows its days with no stray dot. The row leads on
 * to the route for those who manage the settings.
 */
function Routes({ routes }: { routes: readonly SalesRoute[] }) {
  const { manageSettings } = useCapabilities()
  return (
    <View>
      <Section>خطوط التوزيع</Section>
      <Group>
        {routes.map(({ id, name, days, repName }, place) => (
          <Row
            key={id}
            divided={place > 0}
            label={name}
            hint={[daysWords(days), repName].filter(Boolean).join(' · ')}
            onPress={
              manageSettings ? () => router.push({ pathname: '/routes/[id]', params: { id } }) : undefined
            }
          />
        ))}
      </Group>
    </View>
  )
}
