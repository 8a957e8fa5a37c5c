/** Goods by their kind, with maker, size and price in pence. */
export const goods: [kind: number, name: string, brand: string, size: string, value: number][] = [
  [1, 'Down jacket', 'Fellwright', 'M', 18_900],
  [1, 'Wool coat', 'Harrow & Lyle', 'L', 22_500],
  [1, 'Jeans', 'Dunmore Denim', '32', 7_900],
  [2, 'Running shoes', 'Strideon', '9', 11_500],
  [2, 'Leather boots', 'Harrow & Lyle', '7', 14_900],
  [3, 'Perfume', 'Maison Orvel', '50 ml', 8_450],
  [3, 'Razor blades', 'Keenline', '8 pieces', 1_650],
  [4, 'Headphones', 'Auralis', '', 24_900],
  [4, 'Phone case', 'Brackwater', '', 2_499],
  [4, 'Games console', 'Kestrel', '', 42_900],
  [5, 'Whisky', 'Glen Tarrow', '70 cl', 3_800],
  [5, 'Steak', '', '400 g', 1_150],
  [6, 'Watch', 'Hallmere', '', 15_900],
  [7, 'Building bricks', 'Clickets', '', 6_499],
  [8, 'Cordless drill', 'Torvald', '', 9_900],
]
