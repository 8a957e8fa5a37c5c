import { reactive } from 'vue'

/** Where the device last knew itself to be; both are empty until it has said so. */
export const position = reactive<{ latitude: number | ''; longitude: number | '' }>({
  latitude: '',
  longitude: '',
})
