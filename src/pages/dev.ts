import { createRouter, createWebHashHistory } from 'vue-router'
import { configuration } from '@/core/configuration'
import { application } from '@/ui/app'
import CataloguePage from '@/ui/catalogue/CataloguePage.vue'

const router = createRouter({
  history: createWebHashHistory(),
  routes: [{ path: '/:example?/:rest(.*)?', component: CataloguePage }],
})

await configuration.load()
const app = application(CataloguePage).use(router)
await router.isReady()
app.mount('#app')
