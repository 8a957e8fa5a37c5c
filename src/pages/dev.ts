import { configuration } from '@/core/configuration'
import { router } from '@/shared/application/navigation/router'
import { application } from '@/ui/app'
import CataloguePage from '@/ui/catalogue/CataloguePage.vue'
import { examples } from '@/ui/catalogue/examples'

// There are only examples, so what would lead to other screens or to a form isn't offered.
const names = ['', ...examples.map(({ name }) => name)].join('|')
router.addRoute({
  path: `/:example(${names})/:rest(.*)?`,
  component: CataloguePage,
  meta: { needs: ({ query }) => (query.pane ? [0, 'add'] : undefined) },
})
router.addRoute({ path: '/:anything(.*)*', redirect: '/' })

await configuration.load()
const app = application(CataloguePage).use(router)
await router.isReady()
app.mount('#app')
