import { expect, it } from 'vitest'
import { type ArchiveItem, findArchived } from './archive'

const item = (kind: ArchiveItem['kind'], title: string, more: Partial<ArchiveItem> = {}): ArchiveItem => ({
  kind,
  id: title,
  title,
  subtitle: null,
  archived_at: '2026-03-10',
  branch_id: null,
  archived_by: null,
  reason: null,
  ...more,
})

it.each([
  ['all', '', ['Sergeli', 'Aziz', 'Lola']],
  ['all', ' FILIAL ', ['Sergeli', 'Lola']], // by the word for its kind, and by a reason
  ['all', 'chilon', ['Aziz']],
  ['employee', 'l', ['Aziz', 'Lola']],
  ['supplier', '', []],
] as const)('finds in the archive: %s, "%s"', (kind, search, titles) => {
  const items = [
    item('branch', 'Sergeli'),
    item('employee', 'Aziz', { branch_name: 'Chilonzor' }),
    item('employee', 'Lola', { reason: 'Filial yopildi' }),
  ]
  expect(findArchived(items, kind, search).map(({ title }) => title)).toEqual(titles)
})
