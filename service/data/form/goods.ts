/*
 * Asks for the products that frauds and disturbances were about.
 */
import { defineFieldset } from '../questions/fieldset'

export default defineFieldset({
  id: 'st57',
  tab: 'Details',
  place: 55,
  title: 'Products',
  fields: ['products'],
  types: ['fraud', 'disturbance'],
})
