import { ClientError, GraphQLClient, type RequestDocument } from 'graphql-request'
import { checkFeature } from '@/core/config'
import { keys } from '@/core/keys'
import { FailedRequest } from '@/core/requests'
import { isHeld } from '@/core/session'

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

const entry = 'key uid type share { users accessLevels } isShared readyOnly createdAt updatedAt'
const item = entry.replace('type', 'type payload')

/** The store's operations. Each resolves with the answer, whose `data` holds the result under the given name. */
function getSdk(client: GraphQLClient) {
  const operation =
    <Variables extends object, Data>(document: RequestDocument) =>
    (variables: Variables) =>
      send<Data>(client, document, variables)

  return {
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
}

export type ItemStore = ReturnType<typeof getSdk>

let sdk: ItemStore | undefined

/** The shared item store; nothing while nobody is signed in or where the deployment has none. */
export function getSharedService(): ItemStore | undefined {
  const { storageServiceURL } = APP_CONFIG
  if (!keys.get('token') || !storageServiceURL) return undefined
  sdk ??= getSdk(new GraphQLClient(storageServiceURL, { headers }))
  return sdk
}

function headers(): Record<string, string> {
  return {
    authorization: keys.get('token'),
    'x-org-id': keys.get('SITE_ID'),
    ...(checkFeature('getMock')
      ? { 'x-access-token': keys.get('x-access-token') }
      : { 'x-api-version': 'v1' }),
  }
}

async function send<Data>(client: GraphQLClient, document: RequestDocument, variables: object) {
  try {
    if (!isHeld()) throw new Error('The session has ended.')
    return await client.rawRequest<Data>(String(document), variables as Record<string, unknown>)
  } catch (failure) {
    const { status = 0, errors } = failure instanceof ClientError ? failure.response : {}
    const error = errors?.[0]?.message ?? 'The storage service could not be reached.'
    throw new FailedRequest(undefined, status, 'error', error, { error })
  }
}
