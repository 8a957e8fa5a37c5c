import { escaped } from '../../../src/core/escaped'

/** The identity service's own page. It sends its form to its own address, which says where people go from there. */
export const loginPage = (email = '', refused = false) => `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width, initial-scale=1" />
    <title>Identity service</title>
    <link rel="icon" href="data:," />
    <style>
      body { margin: 0; font: 16px/1.45 system-ui, sans-serif; color: #14202b; background: #eef2f5 }
      form { display: grid; gap: 16px; box-sizing: border-box; width: min(100% - 32px, 400px); margin: 12vh auto;
        padding: 24px; background: #fff; border-radius: 16px; box-shadow: 0 1px 3px rgb(20 32 43 / 10%) }
      h1, p { margin: 0 }
      h1 { font-size: 22px }
      label { display: grid; gap: 4px; font-weight: 600 }
      input, button { height: 48px; font: inherit; border-radius: 12px }
      input { padding: 0 14px; border: 1px solid #c3ccd4 }
      button { font-weight: 600; color: #fff; background: #1d5fa8; border: 0; cursor: pointer }
      [role='alert'] { font-weight: 600; color: #b20000 }
    </style>
  </head>
  <body>
    <form method="post">
      <h1>Identity service</h1>
      <p>Sign in with the account of your organisation.</p>
      ${refused ? '<p role="alert">Incorrect e-mail or password.</p>' : ''}
      <label>E-mail <input name="email" type="email" required autocomplete="username" value="${escaped(email)}" /></label>
      <label>Password <input name="password" type="password" required autocomplete="current-password" /></label>
      <button>Sign in</button>
    </form>
  </body>
</html>
`
