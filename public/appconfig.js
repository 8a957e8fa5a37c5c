// What differs between deployments. Addresses stand for the service that also serves these pages; put the full
// addresses of your own servers here. src/core/config.ts tells what else can be set.
window.APP_CONFIG = {
  project: 'zezararuraz',
  orgId: 655,
  title: 'One Pellmoor',
  TAB_NAVIGATION: 'SUB_BREADCRUMB',
  apiURL: new URL('api/', document.baseURI).href,
  timeZone: 'Europe/London',
  storageServiceURL: new URL('storage/V1/share', document.baseURI).href,
  awsLogonURL: new URL('storage/V1/api/logon', document.baseURI).href,
  awsImportURL: new URL('storage/V1/incident/import/csv', document.baseURI).href,
  awsStockImportURL: new URL('storage/V1/stock/import/csv', document.baseURI).href,
  awsOffenderImportURL: new URL('storage/V1/offender/import/csv', document.baseURI).href,
  awsVehicleImportURL: new URL('storage/V1/vehicle/import/csv', document.baseURI).href,
  awsVictimsImportURL: new URL('storage/V1/victims/import/csv', document.baseURI).href,
  awsWitnessesImportURL: new URL('storage/V1/witnesses/import/csv', document.baseURI).href,
  placeSearchURL: new URL('api/v1/places/', document.baseURI).href,
  routeURL: new URL('api/v1/routes/', document.baseURI).href,
  pushURL: new URL('api/v1/pushMessages', document.baseURI).href,
  feature: {
    'multiple-dashbard-widgets': true,
    widgetSizeEnable: true,
    upgrade_dropdown_v2: true,
    'venue-restriction-new-workflow': true,
    'storage-service-enable': true,
    'task-title-enable': true,
  },
  featureFlag: {
    namespace: 'webapp',
    key: '000000000000000000000000',
    url: new URL('flags', document.baseURI).href,
  },
}
