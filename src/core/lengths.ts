/** The greatest length of names and titles, in characters: lists of them are downloaded by everybody. */
export const LONGEST_TITLE = 250
