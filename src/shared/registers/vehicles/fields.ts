/** What people write about a vehicle, as its form sends it. The service drops whatever isn't here. */
export const texts = [
  'licence_plate_vtk',
  'licence_plate_type',
  'possible_false_plate',
  'make_vtk',
  'model_vtk',
  'colour_vtk',
  'description_vtk',
  'year_of_manufacture_vtk',
  'taxed_vtk',
  'tax_details_vtk',
  'mot_vtk',
  'mot_details_vtk',
] as const

/** What registration offices say besides. The form sends it back as it came. */
export const registered = [
  'tax_status_vtk',
  'six_month_rate_vtk',
  'twelve_month_rate_vtk',
  'date_of_first_registration_vtk',
  'cylinder_capacity_vtk',
  'co2_emissions_vtk',
  'fuel_type_vtk',
  'type_approval_vtk',
  'wheel_plan_vtk',
  'revenue_weight_vtk',
] as const
