/** The register of numbered devices: where one is, and which of them are on the shelf. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { DELETED_PRODUCT, type Product } from '@/core/catalogue/product'
import { byId, NO_ROWS } from '@/core/records/lists'
import { inOrderOfNames } from '@/core/records/names'
import type { RecordId } from '@/core/records/record'
import { normalizeSerial, type SerialUnit } from '@/core/stock/serials'
import { type UnitStates, unitsInStock } from '@/core/stock/unitStates'
import { sumOf } from '@/core/values/numbers'
import { useMayManageCatalogue } from '@/features/catalogue/useMayManageCatalogue'
import { numberField } from '@/features/stock/serials/numberField'
import { useProducts } from '@/store/views/lists'
import { useSerialDrift, useSerialUnits, useUnitLookup, useUnitStates } from '@/store/views/serialUnits'
import { Button } from '@/ui/controls/Button'
import { SearchField } from '@/ui/forms/SearchField'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { Card } from '@/ui/page/Card'
import { Gated } from '@/ui/page/Gated'
import { ModuleGate } from '@/ui/page/ModuleGate'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { StatePage } from '@/ui/page/StatePage'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { CameraScan } from '@/ui/scanner/CameraScan'
import { CameraButton } from '@/ui/scanner/ScanButton'
import { scanFeedback } from '@/ui/scanner/scanFeedback'
import { Muted } from '@/ui/text/Muted'
import { DriftPanel } from './DriftPanel'
import { ProductUnits } from './ProductUnits'
import { RegisterForm } from './RegisterForm'
import { UnitCard, type UnitCardProps } from './UnitCard'
import { UnitForm } from './UnitForm'

const TITLE = 'الأجهزة'

const SWITCHED_OFF = {
  icon: 'mobile',
  title: 'الأجهزة غير مفعّلة',
  body: 'فعّل «الأرقام التسلسلية والضمان» من «نوع النشاط» في الإعدادات.',
} as const

/**
 * Compared with the length of the normalized text, not with that of the typed one.
 */
const SHORTEST_SEARCH = 4

/**
 * The hooks that read the register sit in Register, so they run only once both gates draw their
 * children.
 */
export function Devices() {
  return (
    <Gated can="closeAccounts" title={TITLE}>
      <ModuleGate module="serials" title={TITLE} off={SWITCHED_OFF}>
        <Register />
      </ModuleGate>
    </Gated>
  )
}

function Register() {
  const units = useSerialUnits()
  const states = useUnitStates()
  const products = useProducts()
  // All three must be there before the page is drawn, so DevicesPage never has to deal with an
  // absent one. An empty list is not absent and goes through, which is how the page comes to show
  // its words for no numbered products.
  if (!units || !states || !products) return <StatePage title={TITLE} />
  return <DevicesPage units={units} states={states} products={products} />
}

type DevicesPageProps = {
  units: readonly SerialUnit[]
  states: UnitStates
  /**
   * Every product, not just the numbered ones, so that a device found by its number can be named
   * even when its product is no longer sold by number.
   */
  products: readonly Product[]
}

/**
 * Lays out the page and holds which form is open. The parts below ask for a form through
 * callbacks, and those are left undefined for a user who may not manage the catalogue, so the
 * controls that open a form are not drawn for them.
 */
function DevicesPage({ units, states, products }: DevicesPageProps) {
  const mayManage = useMayManageCatalogue()
  // Undefined counts as no drift, which keeps the panel away until there are rows to show.
  const drift = useSerialDrift() ?? []
  // The product the register form starts with. Undefined means that the form is closed.
  const [registering, setRegistering] = useState<RecordId>()
  // The unit as it was when tapped. The form is given the current record with the same id, and
  // this copy only when the register no longer has one.
  const [edited, setEdited] = useState<SerialUnit>()
  // sort works in place, but filter has already made a new array, so the list from the store keeps
  // its order.
  const numbered = products.filter(({ serialized }) => serialized).sort(inOrderOfNames)
  // Undefined when no product is numbered, and then the button for registering is left out.
  const [first] = numbered
  // Feeds both the total in the panel's title and the rows under it, so the two agree: products
  // with 2, 0 and 4 devices on the shelf give a total of 6.
  const onShelf = new Map(numbered.map(({ id }) => [id, unitsInStock(id, states)]))

  return (
    <Screen>
      <PageHeader back title={TITLE} subtitle="أرقام IMEI والأرقام التسلسلية، والضمان" />
      <FormScroll contentContainerStyle={styles.page}>
        <WhereIsIt products={products} onEdit={mayManage ? setEdited : undefined} />
        {drift.length > 0 && <DriftPanel rows={drift} onRegister={mayManage ? setRegistering : undefined} />}
        <Panel
          title="في المخزون"
          icon="smartphone-2"
          count={sumOf(onShelf.values(), (devices) => devices.length)}
        >
          {numbered.length === 0 && (
            <Quiet>
              لا توجد أصناف تُباع برقم تسلسلي بعد. افتح الصنف من «الأصناف» وفعّل «يُباع برقم تسلسلي».
            </Quiet>
          )}
          {numbered.map((product, at) => (
            <ProductUnits
              key={product.id}
              product={product}
              units={onShelf.get(product.id) ?? NO_ROWS}
              divided={at > 0}
              onEdit={mayManage ? setEdited : undefined}
            />
          ))}
        </Panel>
        {mayManage && first && (
          <Button variant="secondary" onPress={() => setRegistering(first.id)}>
            سجّل أجهزة موجودة في المخزون
          </Button>
        )}
      </FormScroll>
      {registering && (
        <RegisterForm
          products={numbered}
          states={states}
          start={registering}
          onDone={() => setRegistering(undefined)}
        />
      )}
      {edited && <UnitForm unit={byId(units).get(edited.id) ?? edited} onDone={() => setEdited(undefined)} />}
    </Screen>
  )
}

type WhereIsItProps = Pick<DevicesPageProps, 'products'> & Pick<UnitCardProps, 'onEdit'>

/**
 * Typing and scanning both end in the one text, and everything shown under the field follows from
 * it.
 */
function WhereIsIt({ products, onEdit }: WhereIsItProps) {
  const [text, setText] = useState('')
  const [isScanning, setScanning] = useState(false)
  // Runs for any text, even one that is too short, because a hook cannot be skipped. hasKey
  // decides whether the result is shown.
  const found = useUnitLookup(text)
  // Three characters left after normalizing bring up the hint about the length, four bring up the
  // matches or the card that says there are none. A blank field shows neither.
  const hasKey = normalizeSerial(text).length >= SHORTEST_SEARCH
  // Spread into the field before the other props, so those win. Its style is the exception: the
  // smaller hint style is used only when it gives none.
  const field = numberField(text)

  // The first code read closes the camera and lands in the field in its normalized form, while the
  // scanner gets back the code as it was read.
  const take = (code: string) => {
    scanFeedback('ok', false)
    setText(normalizeSerial(code))
    setScanning(false)
    return code
  }

  // While the lookup has no answer, found is undefined and neither the matches nor the card for no
  // match is drawn, so waiting does not look like a device that is not there.
  return (
    <View style={styles.search}>
      <SectionTitle>أين هذا الجهاز؟</SectionTitle>
      <SearchField
        {...field}
        style={field.style ?? styles.hint}
        aria-label="ابحث برقم IMEI أو الرقم التسلسلي"
        placeholder="ابحث برقم IMEI أو الرقم التسلسلي (آخر 4 أرقام تكفي)"
        onChangeText={setText}
        end={<CameraButton inField onPress={() => setScanning(true)} />}
      />
      {text.trim() !== '' && !hasKey && <Muted size={12}>اكتب 4 أرقام على الأقل.</Muted>}
      {hasKey && found?.length === 0 && (
        <Card>
          <Muted>لا يوجد جهاز بهذا الرقم في سجل الأجهزة.</Muted>
        </Card>
      )}
      {hasKey &&
        found?.map((row) => (
          <UnitCard
            key={row.unit.id}
            {...row}
            onEdit={onEdit}
            productName={byId(products).get(row.unit.productId)?.name ?? DELETED_PRODUCT}
          />
        ))}
      {isScanning && (
        <CameraScan
          title="امسح الرقم بالكاميرا"
          sub="وجّه الكاميرا إلى رقم IMEI أو الرقم التسلسلي على العلبة أو الجهاز."
          doneLabel="تم"
          missing="تعذّر قراءة الرقم"
          hit="الرقم"
          onCode={take}
          onClose={() => setScanning(false)}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  page: { gap: 14, padding: 16, paddingTop: 4, paddingBottom: 40 },
  search: { gap: 10 },
  // So that a narrow phone shows the whole of it.
  hint: { fontSize: 11.5 },
})
