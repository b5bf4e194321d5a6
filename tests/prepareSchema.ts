import { templateOf } from '../local-backend/template.ts'

/** Makes the empty database that the tests copy, so that the first of them does not wait for it. */
export default async function prepare() {
  await templateOf('schema')
}
