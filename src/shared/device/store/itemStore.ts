import { checkFeature } from '@/core/config'
import { keys } from '@/core/keys'
import { dataOf, type QueryAnswer } from '@/core/queryAnswer'
import { webRequestObject } from '@/core/requests'

/** Something that a user keeps at the storage service, such as a dashboard, and may share with others. */
export interface StoredItem<Payload = unknown> {
  key: string
  /** Its owner. */
  uid: string
  type: string
  payload: Payload
  /** Ids of the staff and access levels that may read it. */
  share: { users: string[]; accessLevels: string[] }
  isShared: boolean
  /** The reader may only look at it. */
  readyOnly: boolean
  createdAt: string
  updatedAt: string
}

type ItemEntry = Omit<StoredItem, 'payload'>

interface Lists<Item> {
  items: Item[]
  sharedItems: Item[]
}

/** Somebody waits for what it answers. */
const SILENCE = 60_000

const entry = 'key uid type share { users accessLevels } isShared readyOnly createdAt updatedAt'
const item = entry.replace('type', 'type payload')

const operation =
  <Variables extends object, Data>(query: string) =>
  async (variables: Variables) => ({ data: await ask<Data>(query, variables) })

/** The store's operations. Each resolves with the answer, whose `data` holds the result under the given name. */
const sdk = {
  putItem: operation<{ input: { key: string; payload: unknown; type: string } }, { put: StoredItem }>(
    `mutation putItem($input: StorePutInput!) { put(input: $input) { ${item} } }`,
  ),
  /** Changes one field of an item's payload. */
  patchItem: operation<
    { input: { key: string; patchKey: string; data: { value: unknown } } },
    { patch: StoredItem }
  >(`mutation patchItem($input: StorePatchInput!) { patch(input: $input) { ${item} } }`),
  /** One's own item, or with `sharedBy` one that its owner shares. */
  getItem: operation<{ id: string; sharedBy?: string }, { get: StoredItem | null }>(
    `query getItem($id: ID!, $sharedBy: String) { get(key: $id, sharedBy: $sharedBy) { ${item} } }`,
  ),
  queryItems: operation<{ input: { type: string } }, { query: Lists<ItemEntry> }>(
    `query queryItems($input: StoreQueryInput!) {
      query(input: $input) { items { ${entry} } sharedItems { ${entry} } }
    }`,
  ),
  deleteItem: operation<{ id: string }, { delete: StoredItem | null }>(
    `mutation deleteItem($id: ID!) { delete(key: $id) { ${item} } }`,
  ),
  share: operation<
    { input: { key: string; users: string[]; accessLevels: string[] } },
    { share: Omit<StoredItem, 'readyOnly' | 'createdAt' | 'updatedAt'> }
  >(
    `mutation share($input: StoreShareInput!) {
      share(input: $input) { key uid type payload share { users accessLevels } isShared }
    }`,
  ),
  clear: operation<{ type: string }, { clear: Lists<StoredItem> }>(
    `mutation clear($type: String!) {
      clear(type: $type) { items { ${item} } sharedItems { ${item} } }
    }`,
  ),
}

export type ItemStore = typeof sdk

/** The shared item store; nothing while nobody is signed in or where the deployment has none. */
export function getSharedService(): ItemStore | undefined {
  return keys.get('token') && APP_CONFIG.storageServiceURL ? sdk : undefined
}

/** The store has sessions of its own: a token that it refuses says nothing of the main server's. */
async function ask<Data>(query: string, variables: object): Promise<Data> {
  const document = JSON.stringify({ query, variables })
  const answer = await webRequestObject.postCustomRequest<QueryAnswer<Data>>(
    'POST',
    APP_CONFIG.storageServiceURL!,
    document,
    { headers: headers(), timeOut: SILENCE },
  )
  return dataOf(answer)
}

const headers = (): Record<string, string> => ({
  'Content-Type': 'application/json',
  authorization: keys.get('token'),
  'x-org-id': keys.get('SITE_ID'),
  ...(checkFeature('getMock') ? { 'x-access-token': keys.get('x-access-token') } : { 'x-api-version': 'v1' }),
})
