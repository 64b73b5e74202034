/*
 * Edits a machine's status, project and free-text place together. The three are held as plain form
 * fields, with the empty text standing for no project or no place, and go to setEquipmentStatus in
 * one call. The sheet closes only after that call has succeeded.
 */
import { setEquipmentStatus } from '@/books/projects/machines/machines'
import { EQUIPMENT_STATUS, equipmentStatus, type Machine } from '@/core/projects/machines/equipment'
import { isUnderWay } from '@/core/projects/project'
import { projectOption } from '@/features/projects/projectOption'
import { useProjects } from '@/store/views/projects'
import { useWords } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { Picker } from '@/ui/pickers/Picker'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'

export function StatusSheet({ machine, onClose }: { machine: Machine; onClose: () => void }) {
  const { project: projectWord, projectThe } = useWords()
  // The status comes from equipmentStatus rather than from a field of the machine, so the picker
  // starts at what that function works out.
  const { fields, type, isTyped } = useTypedFields(
    () => ({
      status: equipmentStatus(machine),
      projectId: machine.projectId ?? '',
      location: machine.location ?? '',
    }),
    `machine status ${machine.id}`,
  )
  const saving = useSubmit()
  // Its value is the same empty text that the form holds for a machine without a project, so the
  // picker shows this option as chosen.
  const without = { value: '', label: `بدون ${projectWord}` }
  // The machine's present project is offered even when it is no longer under way. Without that,
  // the picker would hold an id that none of its options has.
  const offered = (useProjects() ?? []).filter(
    (project) => project.id === machine.projectId || isUnderWay(project),
  )

  const save = () =>
    saving.submit(async () => {
      await setEquipmentStatus(machine.id, fields)
      onClose()
    })

  return (
    <FormSheet title="الحالة والمكان" saving={saving} isTyped={isTyped} onSave={save} onClose={onClose}>
      <Picker
        label="الحالة"
        flow={false}
        value={fields.status}
        options={EQUIPMENT_STATUS}
        onChange={(status) => type({ status })}
      />
      <Picker
        label={`في أي ${projectWord}`}
        title={projectThe}
        flow={false}
        value={fields.projectId}
        options={[without, ...offered.map(projectOption)]}
        onChange={(projectId) => type({ projectId })}
      />
      <Field label="المكان" hint={`اختياري: ورشة، مخزن، أو موقع غير ${projectThe}.`}>
        <Input
          placeholder="مثال: الورشة"
          value={fields.location}
          onChangeText={(location) => type({ location })}
        />
      </Field>
      <Muted size={12}>{`بدون ${projectWord} ولا مكان، يُعرض مكانها من آخر يوم عملت فيه.`}</Muted>
    </FormSheet>
  )
}
