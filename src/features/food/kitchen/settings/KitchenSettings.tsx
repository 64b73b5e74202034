/** The stations of the kitchen: what each cooks, who reads it on the screen, and which device prints its tickets. */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import type { Category } from '@/core/expenses/category'
import { recordsWith } from '@/core/records/lists'
import type { KitchenStation } from '@/core/settings/areaSettings'
import { StationChoice } from '@/features/food/kitchen/StationChoice'
import { shownStations } from '@/features/food/kitchen/stations'
import { SettingsPage } from '@/features/settings/SettingsPage'
import { thisDevice } from '@/store/base/thisDevice'
import { useCategories } from '@/store/views/lists'
import { useStations } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { Card } from '@/ui/page/Card'
import { Gated } from '@/ui/page/Gated'
import { Group, Section } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { StationSheet } from './StationSheet'

const TITLE = 'المطبخ والطباعة'

/**
 * The upper part edits the stations themselves; the lower one changes only what this device shows.
 */
export function KitchenSettings() {
  return (
    <Gated can="manageSettings" title={TITLE}>
      <SettingsPage title={TITLE} subtitle="من يحضّر كل طبق، وأين يقرؤه">
        <Stations />
        <ThisDevice />
      </SettingsPage>
    </Gated>
  )
}

function Stations() {
  const stations = useStations()
  const categories = useCategories('product')
  // While useViewAs gives anything but null the stations can still be read, but their rows have no
  // press and the row for adding one is gone, so the sheet cannot be opened.
  const mayChange = useViewAs() === null
  // Undefined is a closed sheet, a station is one being edited, and 'new' is a blank one. The
  // sheet is mounted only while this is set, which matters because it copies the station into its
  // own state on mounting and would not follow a later change.
  const [edited, setEdited] = useState<KitchenStation | 'new'>()
  // The note below names the first station as the one that gets dishes whose category has none, so
  // the order of the list carries meaning.
  const [first] = stations
  return (
    <>
      <Section>أقسام المطبخ</Section>
      <Group>
        {stations.map((station, place) => (
          <Row
            key={station.id}
            divided={place > 0}
            label={station.name}
            hint={factsOf(station, categories)}
            onPress={mayChange ? () => setEdited(station) : undefined}
          />
        ))}
        {mayChange && <Row divided icon="chef-hat" label="أضف قسمًا" onPress={() => setEdited('new')} />}
      </Group>
      <Muted size={12} style={styles.note}>
        {`الصنف الذي لا قسم لتصنيفه يذهب إلى «${first?.name}». ويمكنك أن تختار قسمًا لطبق واحد من صفحته في المنيو.`}
      </Muted>
      {edited && (
        <StationSheet
          station={edited === 'new' ? undefined : edited}
          stations={stations}
          categories={categories ?? []}
          onClose={() => setEdited(undefined)}
        />
      )}
    </>
  )
}

function factsOf(station: KitchenStation, categories: readonly Category[] | undefined): string {
  const { categoryIds, printer, screen } = station
  // Worked out even for a station without a printer, where it would say "another device"; the
  // check of printer?.device below keeps that from being shown.
  const printing = printer?.device === thisDevice() ? 'يُطبع على هذا الجهاز' : 'يُطبع على جهاز آخر'
  // Parts that are empty or false drop out. A station with two categories, printed here and left
  // off the screen, reads "A، B · يُطبع على هذا الجهاز · ليس على الشاشة"; one with none of these
  // has an empty hint. Only an explicit false counts as left off, since an absent value means that
  // it is shown.
  return [
    recordsWith(categoryIds ?? [], categories)
      .map(({ name }) => name)
      .join('، '),
    printer?.device && printing,
    screen === false && 'ليس على الشاشة',
  ]
    .filter(Boolean)
    .join(' · ')
}

function ThisDevice() {
  // The same limit as in StationChoice, which draws nothing below two stations. Without it here,
  // the heading and an empty card would be left standing.
  if (shownStations(useStations()).length < 2) return null
  return (
    <>
      <Section>هذا الجهاز</Section>
      <Card>
        <StationChoice label="ما تعرضه شاشة المطبخ هنا" />
      </Card>
    </>
  )
}

const styles = StyleSheet.create({ note: { marginTop: 8, paddingHorizontal: 2 } })
