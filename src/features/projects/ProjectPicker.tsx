import { projectStatus } from '@/core/projects/project'
import type { RecordId } from '@/core/records/record'
import { useProjects } from '@/store/views/projects'
import { useHasModule, useWords } from '@/store/views/settings'
import { Picker } from '@/ui/pickers/Picker'

type ProjectPickerProps = {
  /** The empty text for none. */
  value: RecordId
  onChange: (projectId: RecordId) => void
  label?: string
}

/** Files a record under a project, in a business that has any. One that was deleted since can still be taken off. */
export function ProjectPicker({ value, onChange, label }: ProjectPickerProps) {
  const { project: projectWord, projectThe } = useWords()
  const hasProjects = useHasModule('projects')
  const projects = useProjects()
  if (!hasProjects || !projects || (projects.length === 0 && value === '')) return null

  const options = projects
    .filter((project) => project.id === value || projectStatus(project) !== 'done')
    .map(({ id, name, customerName }) => ({
      value: id,
      label: [name, customerName].filter(Boolean).join(' · '),
    }))
  const isGone = value !== '' && !options.some((option) => option.value === value)
  return (
    <Picker
      label={label ?? projectThe}
      hint={isGone ? `${projectThe} محذوف` : `اختياري. يُحسب على ${projectThe} في صفحته.`}
      value={value}
      options={[{ value: '', label: `بدون ${projectWord}` }, ...options]}
      onChange={onChange}
    />
  )
}
