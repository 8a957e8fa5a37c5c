/**
 * Gives the French texts about people and injuries under the same numbers as the English ones in
 * labels/people.ts. Only texts stand here; that a first name is required is said in the English
 * file.
 */
const head = {
  1: 'Front',
  2: 'Visage',
  3: 'Nez',
  4: 'Bouche et dents',
  5: 'Oreille',
  6: 'Arrière de la tête',
  7: 'Cou',
}
/**
 * Serves both arms, questions 2 and 3, so a change here reaches both.
 */
const arm = { 1: 'Épaule', 2: 'Coude', 3: 'Avant-bras', 4: 'Poignet', 5: 'Main', 6: 'Doigts' }
const body = { 1: 'Poitrine', 2: 'Ventre', 3: 'Dos', 4: 'Côtes', 5: 'Hanche' }
const leg = { 1: 'Cuisse', 2: 'Genou', 3: 'Tibia', 4: 'Cheville', 5: 'Pied', 6: 'Orteils' }

/** Offenders, victims and witnesses, and what is asked about injuries by part of the body. */
export default {
  offender: { 2565: 'Auteur' },
  victim: { 2: 'Prénom', 3: 'Nom' },
  witness: { 2: 'Prénom', 3: 'Nom', 2641: 'Témoin' },
  injury: {
    question: {
      1: 'La tête était-elle blessée ?',
      2: 'Le bras gauche était-il blessé ?',
      3: 'Le bras droit était-il blessé ?',
      4: 'Le corps était-il blessé ?',
      5: 'La jambe gauche était-elle blessée ?',
      6: 'La jambe droite était-elle blessée ?',
    },
    options: { 1: head, 2: arm, 3: arm, 4: body, 5: leg, 6: leg },
  },
}
