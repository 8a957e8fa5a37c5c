// Follows public/appconfig.js for a deployment whose people sign in at the identity service.
Object.assign(window.APP_CONFIG, {
  redirectUrl: new URL('auth.html', document.baseURI).href,
  clientId: 'field-reports',
  amazoncognitoUrl: new URL('identity/oauth2/token', document.baseURI).href,
})
window.APP_CONFIG.amazoncognitoLoginPage = `${new URL('identity/login', document.baseURI)}?${new URLSearchParams(
  {
    client_id: window.APP_CONFIG.clientId,
    response_type: 'code',
    scope: 'email openid phone profile aws.cognito.signin.user.admin',
    redirect_uri: window.APP_CONFIG.redirectUrl,
  },
)}`
window.APP_CONFIG.feature.getMock = true
