import { schemaScript } from './schema.ts'

// `npm run schema`: the whole schema for an empty database of a PostgreSQL server.
process.stdout.write(schemaScript())
