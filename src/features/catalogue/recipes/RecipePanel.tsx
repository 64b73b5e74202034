/** What a product is made of, what that costs, and the way to a production run. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import { hasRecipe } from '@/core/catalogue/recipes'
import type { Rows } from '@/core/records/lists'
import { counted } from '@/core/values/counted'
import type { MoneyAmount } from '@/core/values/money'
import type { Quantity } from '@/core/values/units'
import { FigureField } from '@/features/catalogue/FigureField'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Revealed } from '@/ui/flow/Revealed'
import { LineIcon } from '@/ui/icons/LineIcon'
import { type Notice, NoticeRow } from '@/ui/notices/NoticeRow'
import { Panel } from '@/ui/panels/Panel'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { IngredientCard } from './IngredientCard'
import { IngredientPicker } from './IngredientPicker'
import { ProductionForm } from './ProductionForm'
import { RecipeCost } from './RecipeCost'
import { INGREDIENT_NOUN, type RecipeForm } from './recipeForm'
import { blankRun, leftOf, type MadeGoods, madeNotice, type TypedRun } from './typedRun'
import { useIngredients } from './useIngredients'
import type { RecipeState } from './useRecipe'

type RecipePanelProps = {
  /** As it is stored. Absent for a new one, which nothing can be made of yet. */
  product: Product | undefined
  catalog: Rows<Product>
  /**
   * Brings the typed form and its setter, the live costing, the stored rows and the row to be
   * shown. The panel keeps no copy of them, so each edit must go through setForm to be seen in the
   * cards and the cost.
   */
  recipe: RecipeState
  /** As typed so far. */
  salePrice: MoneyAmount
  /**
   * Decides in RecipeSettings whether the switch for taking ingredients at each sale is offered,
   * or a note in its place.
   */
  tracksStock: boolean
  /** The production run that is being typed. Absent while its form is closed. */
  run: TypedRun | undefined
  /**
   * Takes the whole run, not only the changed fields, and undefined closes the form. The run lives
   * with the caller, so it isn't lost when this panel is drawn again.
   */
  onRun: (run: TypedRun | undefined) => void
  /** A run was recorded: from now on the product's stock is tracked, and so much higher. */
  onProduced: (made: Quantity) => void
}

/**
 * Two flows meet here. Ingredient edits pass from the cards and the picker through useIngredients
 * into the form, and the costing comes back as live. A production run goes from startRun through
 * ProductionForm to showMade, which closes it and tells the caller what was made.
 */
export function RecipePanel(props: RecipePanelProps) {
  const { product, catalog, recipe, salePrice, tracksStock, run, onRun, onProduced } = props
  const { form, setForm, live, asked } = recipe
  const { c } = useTheme()
  // Kept here and not in ProductionForm, which is unmounted as soon as the run is undefined, just
  // when the notice has to appear.
  const [notice, setNotice] = useState<Notice>()
  // Its target opens the picker below: 'many' adds ingredients, while a row has its own ingredient
  // replaced and gives its name as the first query.
  const editing = useIngredients(form, setForm, catalog)
  const { rows } = form
  // Asks the product as stored, not the rows being typed, so a recipe that isn't saved yet offers
  // no run. An open run hides the button too, which keeps startRun from putting a blank run over a
  // typed one.
  const canProduce = product && hasRecipe(product) && !run

  const startRun = () => {
    setNotice(undefined)
    onRun(blankRun())
  }

  const showMade = (goods: MadeGoods) => {
    // Dropping the run closes the form, so the same goods cannot be recorded again from it.
    onRun(undefined)
    if (product) setNotice(madeNotice(goods, product))
    // With nothing left over, the caller isn't told of any stock.
    if (leftOf(goods) > 0) onProduced(leftOf(goods))
  }

  return (
    <Panel
      title="المكونات"
      icon="scale"
      hint={rows.length > 0 ? counted(rows.length, INGREDIENT_NOUN) : 'مما يتكوّن الصنف، وتكلفته منها'}
      action={
        canProduce
          ? {
              label: 'إنتاج',
              kind: 'add',
              accessibilityLabel: 'تسجيل إنتاج',
              onPress: startRun,
            }
          : undefined
      }
    >
      <View style={styles.body}>
        {product && run && (
          <ProductionForm
            product={product}
            run={run}
            onChange={(fields) => onRun({ ...run, ...fields })}
            unsaved={recipe.isUnsaved}
            onClose={() => onRun(undefined)}
            onDone={showMade}
          />
        )}
        <NoticeRow notice={notice} onDismiss={() => setNotice(undefined)} />
        {rows.length === 0 && (
          <Muted>لا توجد مكونات. أضف المكونات وكمياتها، فتُحسب تكلفة الصنف منها وتتغيّر مع أسعار الشراء.</Muted>
        )}
        {rows.map((row, place) => {
          // With no row asked for, the key is undefined and matches none.
          const isAsked = row.key === asked?.key
          const card = (
            <IngredientCard
              key={row.key}
              row={row}
              stored={recipe.stored.rows.find(({ key }) => key === row.key)}
              place={place}
              isAsked={isAsked}
              cost={live.rowCost.get(row.key)}
              catalog={catalog}
              focus={editing.focus}
              onPick={() => editing.pickFor(row)}
              onChange={(fields) => editing.change(row.key, fields)}
              onRemove={() => editing.remove(row.key)}
            />
          )
          // The count is part of the key, so asking for the same row again makes React mount
          // Revealed anew instead of keeping the one that has already been shown. The card inside
          // is mounted again with it and loses any state of its own.
          return isAsked ? <Revealed key={`${row.key} ${asked.times}`}>{card}</Revealed> : card
        })}
        <Button
          variant="secondary"
          icon={<LineIcon name="plus" color={c.accentFg} stroke={2.5} />}
          onPress={() => editing.pickFor('many')}
        >
          إضافة مكوّن
        </Button>
        {rows.length > 0 && (
          <>
            <RecipeSettings form={form} onChange={setForm} tracksStock={tracksStock} />
            <RecipeCost live={live} salePrice={salePrice} />
          </>
        )}
      </View>
      {editing.target && (
        <IngredientPicker
          mode={editing.target === 'many' ? 'many' : 'one'}
          initialQuery={editing.target === 'many' ? '' : editing.target.name}
          omitId={product?.id}
          usedIds={editing.usedIds}
          onPick={editing.land}
          onClose={editing.leavePicker}
        />
      )}
    </Panel>
  )
}

type RecipeSettingsProps = {
  form: RecipeForm
  /**
   * Gets the whole form. Each field spreads the current one first, or the rows and the other
   * settings would be dropped.
   */
  onChange: (form: RecipeForm) => void
  tracksStock: boolean
}

/** How much the quantities make, and what else a unit costs. */
function RecipeSettings({ form, onChange, tracksStock }: RecipeSettingsProps) {
  const symbol = useSetting('currencySymbol')
  // Where the product tracks stock, the switch gives way to a note, but form.consume keeps its
  // value and shows again once tracking is turned off.
  return (
    <>
      <View style={styles.pair}>
        <FigureField
          label="عدد الوحدات الناتجة"
          hint="كم وحدة تنتج من هذه الكميات، مثلًا قِدر واحد يكفي 20 صحنًا."
          placeholder="1"
          value={form.yields}
          onChange={(yields) => onChange({ ...form, yields })}
        />
        <FigureField
          label={`مصاريف أخرى للوحدة (${symbol})`}
          hint={`التغليف والغاز، وأي تكلفة ليست من الأصناف.${tracksStock ? ' لا تدخل في تكلفة ما يُنتَج للمخزون.' : ''}`}
          value={form.extra}
          onChange={(extra) => onChange({ ...form, extra })}
        />
      </View>
      {tracksStock ? (
        <Muted>للصنف مخزون: تُخصم المكونات عند «إنتاج»، ويُخصم البيع من الصنف نفسه.</Muted>
      ) : (
        <Group>
          <Toggle
            label="خصم المكونات من المخزون عند البيع"
            hint="يُخصم من المكونات المتتبَّعة في كل بيع بقدر ما فيه منها."
            value={form.consume}
            onChange={(consume) => onChange({ ...form, consume })}
          />
        </Group>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  body: { gap: 12, padding: 14, paddingTop: 2 },
  pair: { flexDirection: 'row', gap: 10 },
})
