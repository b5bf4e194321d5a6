import { messageOf } from '#/core/backend/requests'

/** What is to be deleted is not there: after a try without an answer, that one has done it. */
export const isGone = (error: unknown): boolean => /topilmadi/.test(messageOf(error))
