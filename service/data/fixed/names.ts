/** Names for invented people who are no members of staff. */
export const firstNames = {
  male: `Callum Piers Deniz Marlon Stefan Kieran Tobias Jerome Ilyas Conor Bradley
    Emil Ross Davor Lewis Ashok Glen Mateus Carl Yannis Dean Oskar`.split(/\s+/),
  female: `Marta Jo Chantelle Agnes Leila Ruth Bethan Ioana Sade Kirsty Nell
    Paula Hanna Carys Dilys Mei Roisin Tanya Vera Zelda Anouk Gemma`.split(/\s+/),
}

/**
 * Splitting at runs of whitespace lets the names wrap over indented lines. They must start right
 * after the opening backtick and end right before the closing one, or an empty name joins the
 * list.
 */
export const lastNames = `Frayne Ostrell Arkadan Holloway Tamblyn Crake Wendover Pascoe Brannigan Ludlow
  Okoro Petrak Sallow Whitcombe Dray Merriman Novak Inchbald Garrity Fenwick
  Stroud Aldous Varley Quillan Rooke Tesfaye Marchetti Lomas Hewish Bright`.split(/\s+/)
