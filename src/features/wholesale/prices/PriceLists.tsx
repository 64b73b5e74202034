/** Every price list: those of customer groups, and the special prices of single customers. */
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { seedPriceLists } from '@/books/wholesale/prices'
import {
  customersOnList,
  PRICE_LIST_PRESETS,
  type PriceList,
  priceListTitle,
} from '@/core/catalogue/priceLists'
import type { RecordId } from '@/core/records/record'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useCustomers } from '@/store/views/lists'
import { usePriceLists } from '@/store/views/prices'
import { useViewAs } from '@/store/writes/viewAs'
import { IconButton } from '@/ui/controls/IconButton'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { LineIcon } from '@/ui/icons/LineIcon'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { alertRefusal } from '@/ui/notices/refusals'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { ModuleGate } from '@/ui/page/ModuleGate'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Group, Section } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'
import { useAfterSheet } from '@/ui/sheets/ActionSheet'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { NewListSheet } from './NewListSheet'
import { pricedWords } from './pricedWords'
import { openPriceList } from './priceListPages'

/**
 * Used by the gate and by the page header, so the page has the same title whether or not the
 * module is switched on.
 */
const TITLE = 'قوائم الأسعار'

const SWITCHED_OFF = {
  icon: 'dollar',
  title: 'قوائم الأسعار غير مفعّلة',
  body: 'فعّل «قوائم الأسعار» من «نوع النشاط» في الإعدادات.',
} as const

/**
 * The hooks of the page stand in ListOfLists and not here, so they run only where the gate draws
 * its children.
 */
export function PriceLists() {
  return (
    <ModuleGate module="priceTiers" title={TITLE} off={SWITCHED_OFF}>
      <ListOfLists />
    </ModuleGate>
  )
}

/**
 * Holds what the page shares: whether the new list sheet is open, and `add`, which is undefined
 * while the business is viewed as someone else. Everything below that creates a list depends on
 * `add`, so the header button, the row for a new list and the offers of the usual lists all stop
 * working together.
 */
function ListOfLists() {
  const { c } = useTheme()
  const { bottom } = useSafeAreaInsets()
  // Undefined until the lists have loaded. Until then the loading card stands in their place, and
  // the tour is held back because the parts it points at are not drawn.
  const lists = usePriceLists()
  const [isAdding, setAdding] = useState(false)
  const afterSheet = useAfterSheet()
  // Whatever he filled in there would be refused.
  const add = useViewAs() === null ? () => setAdding(true) : undefined

  const openNew = (id: RecordId) => {
    // The sheet is told to close first, and opening the new list is left to afterSheet instead of
    // being done right here, while the sheet still stands.
    setAdding(false)
    afterSheet(() => openPriceList(id))
  }

  // The page ends 24 above the bottom inset: with an inset of 34 the padding is 58, so the last
  // note clears the edge of the screen.
  return (
    <Screen>
      <PageHeader
        title={TITLE}
        subtitle="سعر لكل فئة من الزبائن، وأسعار خاصة لبعضهم"
        back
        action={
          add && (
            <TourAnchor id="priceLists.new">
              <IconButton label="قائمة جديدة" onPress={add}>
                <LineIcon name="plus" size={20} color={c.inkSoft} />
              </IconButton>
            </TourAnchor>
          )
        }
      />
      <FormScroll contentContainerStyle={[styles.page, { paddingBottom: bottom + 24 }]}>
        {lists ? <Lists lists={lists} onAdd={add} /> : <LoadingCard />}
      </FormScroll>
      <NewListSheet visible={isAdding} onMade={openNew} onClose={() => setAdding(false)} />
      {lists && <ModuleTour id="priceLists" />}
    </Screen>
  )
}

/**
 * `onAdd` is undefined where nothing may be created. It is passed on as it is, and each place that
 * uses it checks for that.
 */
type ListsProps = { lists: readonly PriceList[]; onAdd: (() => void) | undefined }

function Lists({ lists, onAdd }: ListsProps) {
  // Only the special lists are picked out here. GroupLists gets all of them, because it must tell
  // a business with no list at all from one that has only special lists.
  const special = lists.filter(({ kind }) => kind === 'customer')
  return (
    <>
      <TourAnchor id="priceLists.lists">
        <GroupLists lists={lists} onAdd={onAdd} />
      </TourAnchor>
      <TourAnchor id="priceLists.special">
        <Section>أسعار خاصة</Section>
        <SpecialLists lists={special} />
      </TourAnchor>
      <Muted size={12} style={styles.note}>
        للأسعار الخاصة بزبون واحد افتح حسابه واختر «أسعار خاصة». الزبون الذي ليس على قائمة يدفع سعر البيع.
      </Muted>
    </>
  )
}

/**
 * Has three cases. With no list of any kind an empty state offers the usual lists. With group
 * lists there is a row for each and one for adding another. With special lists alone, a single row
 * offers the usual lists and names them in its hint.
 */
function GroupLists({ lists, onAdd }: ListsProps) {
  const customers = useCustomers()
  const { run } = useOneAtATime()
  // Both offers of the usual lists use this function and so go through the same `run`. A refusal
  // ends in an alert, so the promise given to `run` still resolves.
  const seed = () =>
    run(() =>
      seedPriceLists().then(
        () => {},
        (error) => alertRefusal(error, 'تعذّر إنشاء القوائم'),
      ),
    )
  // Counts every kind of list: a business with one special list and no groups passes this check
  // and gets the row further down instead.
  if (lists.length === 0) {
    return (
      <EmptyState
        icon="dollar"
        title="لا توجد قوائم أسعار بعد"
        body="ابدأ بقائمة «جملة» أو «تجزئة»."
        action="أنشئ القوائم المعتادة"
        onAction={onAdd && seed}
      />
    )
  }

  // The hint of each row leaves out what does not apply. A list with 10 percent off has three
  // parts, the priced products, the number of customers and the percentage; at 0 or without a
  // percentage it has only the first two.
  const groups = lists.filter(({ kind }) => kind === 'group')
  return (
    <>
      <Section>قوائم الفئات</Section>
      <Group>
        {groups.map((list, place) => (
          <Row
            key={list.id}
            divided={place > 0}
            label={list.name}
            hint={[
              pricedWords(list),
              `الزبائن: ${customersOnList(list, customers).length}`,
              ...(list.pctOff ? [`أقل من سعر البيع بـ ${list.pctOff}%`] : []),
            ].join(' · ')}
            onPress={() => openPriceList(list.id)}
          />
        ))}
        {groups.length > 0 && onAdd && (
          <Row divided icon="pen-new-square" label="قائمة جديدة" onPress={onAdd} />
        )}
        {groups.length === 0 && (
          <Row
            icon="tag-price"
            label="أنشئ القوائم المعتادة"
            hint={PRICE_LIST_PRESETS.join('، ')}
            onPress={onAdd && seed}
          />
        )}
      </Group>
    </>
  )
}

/**
 * Titles come from priceListTitle with the customers at hand, whereas a group's row shows the
 * list's own name: a special list is known by whose it is.
 */
function SpecialLists({ lists }: { lists: readonly PriceList[] }) {
  const customers = useCustomers()
  if (lists.length === 0) {
    return <Muted size={12}>لا يوجد زبون له أسعار خاصة. أضفها لزبون يشتري بسعر يختلف عن فئته.</Muted>
  }
  // These rows only open a list. A first special price is entered from the customer's account, as
  // the note below them says.
  return (
    <Group>
      {lists.map((list, place) => (
        <Row
          key={list.id}
          divided={place > 0}
          label={priceListTitle(list, customers)}
          hint={pricedWords(list)}
          onPress={() => openPriceList(list.id)}
        />
      ))}
    </Group>
  )
}

const styles = StyleSheet.create({ page: { paddingHorizontal: 16 }, note: { marginTop: 22 } })
