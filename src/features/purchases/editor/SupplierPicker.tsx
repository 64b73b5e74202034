/*
 * Lets the user search the suppliers, pick one, or go on with a name or phone number that was only
 * typed. Three ways end in onPick: a row of the results, a typed name with a fresh id, and a
 * supplier saved through the AddSupplier form, which a phone number leads to. A typed name is only
 * marked as new and nothing is stored for it here. The sheet does not close itself, so the owner
 * must remove it on onPick and on onClose.
 */
import { useState } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'

import { searchSuppliers } from '@/books/parties/searchParties'
import type { SupplierRecord } from '@/core/parties/parties'
import { typedPhone } from '@/core/records/fieldCleaners'
import { newId } from '@/core/records/record'
import { alikeParty, partyKeys, partyMeant } from '@/core/sales/search'
import { leftToRight } from '@/core/values/arabicText'
import { AddSupplier } from '@/features/parties/suppliers/AddSupplier'
import { storedRow } from '@/store/state/snapshot'
import { useSuppliers } from '@/store/views/lists'
import { ResultRow, SearchResults, SearchSheet, TypedChoice } from '@/ui/pickers/SearchSheet'
import { useSearch } from '@/ui/pickers/useSearch'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { BillSupplier } from './purchaseForm'

type SupplierPickerProps = {
  /** Only those who have an account already. */
  isKnown?: boolean
  /** The owner removes the sheet, here as in `onClose`. */
  onPick: (supplier: BillSupplier) => void
  onClose: () => void
}

/** The sheet in which a bill gets its supplier. A name that is not known yet becomes a new one. */
export function SupplierPicker({ isKnown, onPick, onClose }: SupplierPickerProps) {
  const suppliers = useSuppliers()
  const search = useSearch(searchSuppliers, suppliers, '', partyKeys)
  const { typed, found, isUnfiltered } = search
  // The match may be spelled otherwise than what was typed, which is why the next line compares
  // the names once more.
  const known = alikeParty(suppliers, { name: typed })
  // A name that is only alike can still be added as a new one. The offer goes away when the names
  // are equal to the letter, when nothing is typed, or where the supplier must be known.
  const mayBeNew = !isKnown && typed !== '' && known?.name !== typed
  // A number is nobody's name yet.
  const phone = typedPhone(typed)
  const [isAdding, setAdding] = useState(false)
  // Only the id and the name go to the bill, without isNew, since this supplier has an account.
  const pick = ({ id, name }: SupplierRecord) => onPick({ id, name })

  // Enter takes its rows from foundNow() and not from those drawn last. If no supplier is clearly
  // meant, only the keyboard closes and the sheet stays, so Enter never creates a supplier by
  // itself.
  const submit = async () => {
    const supplier = partyMeant(await search.foundNow(), typed, known)
    if (supplier) pick(supplier)
    else Keyboard.dismiss()
  }

  return (
    <SearchSheet
      title="اختر المورّد"
      placeholder="ابحث بالاسم أو رقم الهاتف"
      text={search.text}
      onChangeText={search.setText}
      onSubmit={submit}
      onClose={onClose}
    >
      <SearchResults
        rows={found}
        heading={isUnfiltered ? 'آخر من أضفت' : undefined}
        empty={emptyText(isUnfiltered, isKnown)}
        // Above those who are known, it would be taken for one of them.
        last={
          mayBeNew && (
            <TypedChoice
              name={phone ? leftToRight(phone) : typed}
              hint={phone ? 'مورّد جديد بهذا الرقم، اكتب اسمه' : 'مورّد جديد، يُفتح له حساب عند الحفظ'}
              onPress={() => (phone ? setAdding(true) : onPick({ id: newId(), name: typed, isNew: true }))}
            />
          )
        }
      >
        {(supplier) => <SupplierRow supplier={supplier} onPress={() => pick(supplier)} />}
      </SearchResults>
      {isAdding && (
        <AddSupplier
          phone={phone}
          onSaved={(id) => {
            // Read from the store, because the list held by this drawing was taken before the
            // supplier was saved.
            const supplier = storedRow('suppliers', id)
            if (supplier) pick(supplier)
          }}
          onClose={() => setAdding(false)}
        />
      )}
    </SearchSheet>
  )
}

/** A typed name that is nobody's can be added, unless he must be known. */
function emptyText(isUnfiltered: boolean, isKnown?: boolean): string | undefined {
  // Where only known suppliers may be chosen, an empty result needs words of its own. Otherwise
  // the typed name is offered below the results, and a search without a match gets no text.
  if (isKnown) return isUnfiltered ? 'لا يوجد مورّدون بعد.' : 'لا مورّد بهذا الاسم.'
  return isUnfiltered ? 'لا يوجد مورّدون بعد. اكتب اسمًا لتضيفه.' : undefined
}

function SupplierRow({
  supplier: { name, phone },
  onPress,
}: {
  supplier: SupplierRecord
  onPress: () => void
}) {
  const { c } = useTheme()
  // The label joins name and phone, and a supplier without a phone leaves no comma behind.
  return (
    <ResultRow label={[name, phone].filter(Boolean).join('، ')} onPress={onPress}>
      <View style={styles.words}>
        <Text bold numberOfLines={1}>
          {name}
        </Text>
        {phone ? (
          <Num size={12} tone={c.inkSoft}>
            {phone}
          </Num>
        ) : null}
      </View>
    </ResultRow>
  )
}

const styles = StyleSheet.create({ words: { flex: 1 } })
