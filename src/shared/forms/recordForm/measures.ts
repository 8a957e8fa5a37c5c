/** What a height or weight is as people say it; two blanks stand before the inches. */
export const spoken = {
  height(centimetres: number): string {
    if (!centimetres) return '0 ft 0 in'
    const inches = Math.round(centimetres * 0.393700787)
    return `${Math.floor(inches / 12)} ft  ${inches % 12} in`
  },
  weight(kilograms: number): string {
    if (!kilograms) return '0 st 0 lb'
    const pounds = Math.round(kilograms * 2.2046226)
    return `${Math.floor(pounds / 14)} st ${pounds % 14} lbs`
  },
}

export const measures = {
  height: { unit: 'cm', most: 300 },
  weight: { unit: 'kg', most: 200 },
}
