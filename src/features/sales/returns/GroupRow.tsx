/*
 * Draws one returnable item as a card and turns taps and typed numbers into a new pick for its
 * parent. The card holds no state of its own: the pick comes in through the props, the helpers of
 * returnPicks work out the next one, and onChange hands it up. Quantities in the pick are in the
 * base unit and become packs only for showing. Once something is picked, the card also tells where
 * the goods will go, which depends on how they were made and whether their product still exists.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { deletedProduct } from '@/books/stock/deletedGoods'
import { wasReadyMade } from '@/books/stock/readyMade'
import { behindFigure, inPacks, isSamePack, packsIn } from '@/core/catalogue/packs'
import { byId, NO_ROWS } from '@/core/records/lists'
import {
  isTooMany,
  mostSteps,
  type OfferedGroup,
  packOfPick,
  packsToReturn,
  type ReturnPick,
  steppedPick,
  typedPick,
  type UnitOut,
  withUnitToggled,
} from '@/core/sales/returnPicks'
import type { ReturnableLine } from '@/core/sales/returns'
import { isolate } from '@/core/values/arabicText'
import { formatDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { type Quantity, roundQty } from '@/core/values/units'
import { storedRow, useData } from '@/store/state/snapshot'
import { useHasModule, useSetting } from '@/store/views/settings'
import { TickBox } from '@/ui/controls/TickBox'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { UnitPicker } from '@/ui/forms/UnitPicker'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { Condition, choiceStyles } from './Condition'
import { DeletedGoods } from './DeletedGoods'
import { Stepper } from './Stepper'

type GroupRowProps = OfferedGroup & {
  pick: ReturnPick
  decimals: number
  symbol: string
  /** Why it can't come back together with the goods picked so far. */
  refusal?: string
  /** The same goods are offered at another price too. */
  hasNamesake: boolean
  /**
   * Takes a whole pick that replaces the last one, so a caller of it must carry over the fields it
   * does not change.
   */
  onChange: (pick: ReturnPick) => void
}

const MOST_DAYS = 3

/** One item at one price: how many come back, which devices, and in what state. */
export function GroupRow(props: GroupRowProps) {
  const { group, out, pick, decimals, symbol, refusal, hasNamesake, onChange } = props
  const { c } = useTheme()
  // Tested against undefined, so even an empty refusal blocks the card.
  const blocked = refusal !== undefined
  const name = group.name.trim() || 'صنف'
  const project = group.projectId && storedRow('projects', group.projectId)
  const isPicked = pick.qty > 0
  // A pick that says nothing of restocking counts as sound; just an explicit false means damaged.
  const isSound = pick.restock !== false
  const pickedIds = new Set(pick.units)
  const small = { size: 12, tone: c.muted }
  const offer = { group, out }
  const pack = packOfPick(pick, offer)
  // Without a pack the factor is 1, so prices and quantities stay those of the base unit.
  const per = pack?.per ?? 1
  // At 25 kilos to the crate, a picked quantity of 25 shows as 1, and 175 remaining as 7. The
  // rounding keeps the long tail of a division, such as by 1.44, off the screen.
  const count = roundQty(packsIn(pick.qty, per))
  const available = roundQty(packsIn(group.remaining, per))
  const unit = pack?.unit ?? group.unit ?? ''
  const inUnit = (qty: Quantity) => `${qty} ${behindFigure(unit)}`.trim()
  const hasPacks = useHasModule('packs')
  // With the packs module off the product is left undefined, and packsToReturn has just the offer
  // itself to go by, which may still name the pack of the sale.
  const product = useData(({ catalog }) => (hasPacks ? byId(catalog).get(group.productId ?? '') : undefined))
  // A blocked card gets no packs and so no unit picker, which keeps its pick from being changed
  // that way.
  const packs = blocked ? NO_ROWS : packsToReturn(offer, product)
  const isMade = group.lines.some(isMadeToOrder)
  // Goods made to order are not asked about, since their materials go back and not the product
  // itself. Reading inside useData lets the card follow the store: once DeletedGoods has brought
  // the product back, the question of condition takes the place of the warning.
  const deletedId = useData(() => (isMade ? undefined : deletedProduct(group.productId)?.id))
  // One line that was not sold ready-made is enough to leave the question of condition in place,
  // unlike isMade, for which one made line suffices.
  const isReady = useData(() => group.lines.every(wasReadyMade))
  // Changing the unit keeps the number that is shown, not the quantity behind it: 1 crate of 25
  // kilos becomes 1 kilo. Where devices are listed the number can't be typed, because what comes
  // back must be named by its device. The question of condition appears for picked goods that have
  // a product, unless that is deleted or they were sold ready-made.
  return (
    <Card
      role="group"
      aria-label={name}
      aria-disabled={blocked}
      style={[styles.card, isPicked && { borderColor: c.accent }, blocked && styles.blocked]}
    >
      <View style={styles.head}>
        <View style={styles.rest}>
          {/* The size and the colour stand last. */}
          <Text bold numberOfLines={3}>
            {name}
          </Text>
          <Text {...small}>
            <Num {...small}>{formatMoney(group.unitPrice * per, decimals)}</Num>
            {` ${symbol} · متاح للإرجاع `}
            {pack && pack.per > 1 ? (
              inPacks(group.remaining, { unit: group.unit, packs: [pack] })
            ) : (
              <>
                <Num {...small}>{available}</Num>
                {unit && ` ${behindFigure(unit)}`}
              </>
            )}
          </Text>
          {hasNamesake && <SoldOn lines={group.lines} />}
          {project && <Muted size={12}>{project.name}</Muted>}
        </View>
        <View>
          <Stepper
            name={name}
            qty={count}
            most={mostSteps(pick, offer)}
            blocked={blocked}
            mayType={out.length === 0}
            onTarget={(target) => onChange(steppedPick(pick, target, offer))}
            onType={(typed) => onChange(typedPick(pick, typed, offer))}
          />
          {packs.length === 0 && unit !== '' && (
            <Muted size={12} align="center">
              {unit}
            </Muted>
          )}
        </View>
      </View>
      {packs.length > 0 && (
        <UnitPicker
          label="الوحدة"
          base={group.unit}
          packs={packs}
          value={packs.find((each) => isSamePack(each, pack))}
          onChange={(chosen) => onChange(typedPick({ ...pick, pack: chosen ?? null }, count, offer))}
        />
      )}
      {isTooMany(pick, offer) && (
        <RefusalNote text={`كتبت ${inUnit(count)}، ولا يمكن أن يرجع أكثر من ${inUnit(available)}.`} />
      )}
      {out.map((device) => (
        <UnitLine
          key={device.unit.id}
          device={device}
          isPicked={pickedIds.has(device.unit.id)}
          disabled={blocked}
          onPress={() => onChange(withUnitToggled(pick, device.unit.id))}
        />
      ))}
      {blocked && (
        <Text size={12.5} tone={c.warn}>
          {refusal}
        </Text>
      )}
      {isPicked && deletedId && <DeletedGoods productId={deletedId} />}
      {isPicked && isReady && (
        <Text size={12.5} tone={c.warn}>
          يُخصم بيعه الآن من مكوناته، فلا يعود الجاهز إلى المخزون. إن كنت ستبيعه جاهزًا فشغّل «تتبّع الكمية» في
          صفحته قبل حفظ الراجع.
        </Text>
      )}
      {/* Labour, or a line written by hand, has no stock to go back to. */}
      {isPicked && group.productId !== undefined && !deletedId && !isReady && (
        <>
          <Condition isSound={isSound} onPress={() => onChange({ ...pick, restock: !isSound })} />
          {isSound && isMade && (
            <Muted size={12}>
              يعود إلى المخزون ما صُنع منه، لا هو نفسه. فإن استُهلك في صنعه، فاختر «تالف».
            </Muted>
          )}
        </>
      )}
    </Card>
  )
}

/** What was printed or built for the customer comes back as the paper or the boards that it took off the shelf. */
const isMadeToOrder = ({ invoiceId, lineIndex }: ReturnableLine) =>
  storedRow('invoices', invoiceId)?.items[lineIndex]?.recipe !== undefined

/** By which he knows at what price they went, where that changes from day to day. */
function SoldOn({ lines }: { lines: readonly ReturnableLine[] }) {
  const format = useSetting('dateFormat')
  // Repeats are dropped after formatting, so two sales on one day name it once.
  const days = [...new Set(lines.map(({ invoiceDate }) => isolate(formatDay(invoiceDate, format))))]
  // Relies on the lines coming newest first: with five days it names the first three and adds that
  // there were earlier ones.
  const named = days.slice(0, MOST_DAYS).join('، ')
  return <Muted size={12}>{`بيع في ${named}${days.length > MOST_DAYS ? ' وقبلها' : ''}`}</Muted>
}

type UnitLineProps = { device: UnitOut; isPicked: boolean; disabled: boolean; onPress: () => void }

/**
 * Whatever is not taken out by name, here `disabled` and `onPress`, goes straight to the
 * Pressable, and so would a new prop of this type.
 */
function UnitLine({ device: { unit, number }, isPicked, ...press }: UnitLineProps) {
  const { c } = useTheme()
  const look = isPicked
    ? { borderColor: c.accent, backgroundColor: c.accentSoft }
    : { borderColor: c.ruleSoft }
  return (
    <Pressable
      {...press}
      role="checkbox"
      aria-label={unit.serial}
      aria-checked={isPicked}
      style={[choiceStyles.row, look]}
    >
      <TickBox on={isPicked} size={18} />
      <Num grow size={13}>
        {unit.serial2 ? `${unit.serial} / ${unit.serial2}` : unit.serial}
      </Num>
      <Muted size={12}>{`فاتورة رقم ${number}`}</Muted>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8, paddingHorizontal: 14, paddingVertical: 10 },
  blocked: { opacity: 0.5 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  rest: { flex: 1 },
})
