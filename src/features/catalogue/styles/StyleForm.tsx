/*
 * Lays out the fields of a style, for a new one and for one being edited. The values, the error,
 * the busy state and the saving come from `useStyleForm`; the parts below receive `fields` and
 * hand back what changed through `change`. Sizes and colours are kept as the typed text and parsed
 * again on each render, for the count of products, the preview and the suggestions. Choosing from
 * a picker writes into the same text, so typing and choosing share one source.
 */
import { StyleSheet, View } from 'react-native'

import { SIZE_SETS } from '@/core/catalogue/sizes'
import { COLOUR_SUGGESTIONS, type ProductStyle, SEASON_SUGGESTIONS } from '@/core/catalogue/styles'
import { parseColours, parseSizes } from '@/core/catalogue/variantText'
import type { RecordId } from '@/core/records/record'
import { LIMITS } from '@/core/sales/formChoices'
import { isolate, normalizeArabic } from '@/core/values/arabicText'
import { CategoryField } from '@/features/catalogue/CategoryField'
import { Button } from '@/ui/controls/Button'
import { FlowScope } from '@/ui/flow/FlowScope'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { Caution } from '@/ui/notices/Caution'
import { Card } from '@/ui/page/Card'
import { Picker } from '@/ui/pickers/Picker'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { COLOUR_SEPARATOR, renamingNotes, type StyleFields } from './styleForm'
import { useStyleForm } from './useStyleForm'

type StyleFormProps = {
  /** As it was when its editing began. A new style without one. */
  opened?: ProductStyle
  /**
   * Handed to `useStyleForm` and not called here, so it is the hook that decides when a save is
   * done.
   */
  onSaved: (id: RecordId) => void
}

/**
 * `change` takes just the fields that differ, so a part can report its own without knowing the
 * rest.
 */
type PartProps = { fields: StyleFields; change: (changed: Partial<StyleFields>) => void }

export function StyleForm({ opened, onSaved }: StyleFormProps) {
  // `seeCost` takes the whole cost field away, not just its value. `isCostForNone` matters to the
  // hint of an opened style alone.
  const { fields, change, seeCost, isCostForNone, isBusy, error, save } = useStyleForm(opened, onSaved)
  // Follows from `opened` alone, and turns the labels, the cost hint, the toggle for all prices
  // and the count under the button. For an opened style the price is labelled as that of the new
  // sizes, and the toggle extends it to the others.
  const isNew = !opened
  // A cost typed where no size or colour is new would change nothing, so the plain hint gives way
  // to a caution that says where existing costs come from. It is built for a new style too, but
  // the field below does not show it then.
  const costHint = isCostForNone ? (
    <Caution>
      لا مقاس ولا لون جديد هنا، فلا تتغيّر أي تكلفة. تكلفة الموجود تأتي من فواتير الشراء، أو تُكتب في صفحة كل
      مقاس ولون.
    </Caution>
  ) : (
    'للمقاسات والألوان الجديدة فقط.'
  )
  // `FlowScope` encloses the cards and the save button together. The notes on renaming compare the
  // style as it was opened with the fields as they stand, so they need `opened` and are absent for
  // a new style. Each note is its own key.
  return (
    <FlowScope>
      <View style={styles.form}>
        <Card style={styles.card}>
          <Field label="اسم الصنف">
            <Input
              placeholder="مثال: قميص كلاسيك"
              maxLength={LIMITS.name}
              value={fields.name}
              onChangeText={(name) => change({ name })}
            />
          </Field>
          <Sizes fields={fields} change={change} />
          <Colours fields={fields} change={change} />
          <Field label={isNew ? 'سعر البيع للقطعة' : 'سعر البيع للمقاسات الجديدة'}>
            <NumericInput placeholder="0" value={fields.price} onChangeText={(price) => change({ price })} />
          </Field>
          {seeCost && (
            <Field label="تكلفة القطعة" hint={isNew ? undefined : costHint}>
              <NumericInput placeholder="0" value={fields.cost} onChangeText={(cost) => change({ cost })} />
            </Field>
          )}
          <Field label="تنبيه النقص عند" hint="يظهر المقاس واللون ناقصًا إذا بقي منه هذا العدد أو أقل.">
            <NumericInput placeholder="1" value={fields.lowAt} onChangeText={(lowAt) => change({ lowAt })} />
          </Field>
        </Card>
        {!isNew && (
          <Group>
            <Toggle
              label="طبّق السعر على كل المقاسات والألوان"
              value={fields.priceAll}
              onChange={(priceAll) => change({ priceAll })}
            />
          </Group>
        )}
        <Shelf fields={fields} change={change} />
        {opened && renamingNotes(opened, fields).map((note) => <Caution key={note}>{note}</Caution>)}
        <RefusalNote text={error} />
        <Button busy={isBusy} onPress={save}>
          {isNew ? 'احفظ الصنف' : 'احفظ التعديل'}
        </Button>
        {isNew && (
          <Muted size={12} align="center">
            {`عدد الأصناف التي ستُنشأ: ${productCount(fields)}، لكل مقاس ولون صنف بمخزونه.`}
          </Muted>
        )}
      </View>
    </FlowScope>
  )
}

/**
 * An empty list counts as one, since a style without colours still has a product for each size.
 * Three sizes and no colours give 3 × 1 = 3, three sizes and two colours give 3 × 2 = 6, and with
 * both empty it is 1.
 */
function productCount({ sizes, colours }: StyleFields): number {
  return Math.max(1, parseSizes(sizes).length) * Math.max(1, parseColours(colours).length)
}

function Sizes({ fields, change }: PartProps) {
  // The parsed sizes serve the preview, which appears when joining them by spaces differs from the
  // trimmed text, so "S M" shows none. They also let the picker of ready sets take part in the
  // flow only while no size is there.
  const sizes = parseSizes(fields.sizes)
  // "1/2" is read as two sizes, which nobody sees in what he typed.
  const isReadAnew = sizes.length > 0 && sizes.join(' ') !== fields.sizes.trim()
  // The picker keeps no value, because it is a way to fill the field and not a field of its own. A
  // chosen set replaces all the sizes typed so far; an id found in no set leaves the text as it
  // was.
  return (
    <>
      <Field label="المقاسات" hint="بمسافة أو فاصلة، أو مدى مثل «S إلى XXL» أو «36 إلى 44».">
        <Input
          placeholder="S M L XL"
          autoCapitalize="characters"
          autoCorrect={false}
          value={fields.sizes}
          // Or 120×170 would read 170×120.
          style={/[×*]/.test(fields.sizes) && styles.leftToRight}
          onChangeText={(typed) => change({ sizes: typed })}
        />
        {isReadAnew && <Muted size={12}>{`تُحفظ هكذا: ${sizes.map(isolate).join('، ')}`}</Muted>}
      </Field>
      <Picker
        label="مقاسات جاهزة"
        placeholder="اختر مجموعة"
        value={undefined}
        options={SIZE_SETS.map(({ id, label }) => ({ value: id, label }))}
        flow={sizes.length === 0}
        onChange={(chosen) =>
          change({ sizes: SIZE_SETS.find(({ id }) => id === chosen)?.sizes.join(' ') ?? fields.sizes })
        }
      />
    </>
  )
}

function Colours({ fields, change }: PartProps) {
  // Choosing a colour appends it to this parsed list and joins it anew, so the text is rewritten
  // with `COLOUR_SEPARATOR` whatever separators were typed.
  const colours = parseColours(fields.colours)
  // Both sides are normalised before comparing, so a colour typed in another spelling that
  // normalises alike is not suggested again.
  const typed = new Set(colours.map(normalizeArabic))
  const others = COLOUR_SUGGESTIONS.filter((colour) => !typed.has(normalizeArabic(colour)))
  return (
    <>
      <Field label="الألوان" hint="اتركها فارغة إذا كان الصنف بلون واحد.">
        <Input
          placeholder="أزرق، أبيض"
          value={fields.colours}
          onChangeText={(text) => change({ colours: text })}
        />
      </Field>
      <Picker
        label="أضف لونًا"
        placeholder="اختر لونًا"
        value={undefined}
        options={others.map((colour) => ({ value: colour, label: colour }))}
        flow={false}
        onChange={(colour) => change({ colours: [...colours, colour].join(COLOUR_SEPARATOR) })}
      />
    </>
  )
}

/** Where it belongs among the others. */
function Shelf({ fields, change }: PartProps) {
  // The style's own season is added, or one that is not among the suggestions would have no option
  // to show as chosen. The set drops it when it is suggested already, and the filter drops an
  // empty one, which has its own option below.
  const seasons = new Set([...SEASON_SUGGESTIONS, fields.season].filter(Boolean))
  return (
    <Card style={styles.card}>
      <CategoryField
        categoryId={fields.categoryId}
        onChoose={(categoryId) => change({ categoryId })}
        categoryName={fields.categoryName}
        onType={(categoryName) => change({ categoryName })}
      />
      <Picker
        label="الموسم"
        value={fields.season}
        options={[
          { value: '', label: 'بدون موسم' },
          ...Array.from(seasons, (season) => ({ value: season, label: season })),
        ]}
        onChange={(season) => change({ season })}
      />
    </Card>
  )
}

const styles = StyleSheet.create({
  form: { gap: 14 },
  card: { gap: 14 },
  leftToRight: { writingDirection: 'ltr' },
})
