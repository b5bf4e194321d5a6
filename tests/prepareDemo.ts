import { templateOf } from '../local-backend/template.ts'

/** Makes the database that every worker's backend begins with, so that they do not all wait for it. */
export default async function prepare() {
  await templateOf('demo')
}
