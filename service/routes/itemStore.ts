/*
 * Keeps JSON items per user in the stored_items table and serves them through a GraphQL schema
 * behind one POST route, next to a logon route that hands the session's token back. Each request
 * builds a new root object around the store and the signed-in user, and graphql calls its methods
 * by the field names of the schema. Changes touch only rows that the user owns: put, patch and
 * share read the row again afterwards, while delete and clear read first, since nothing is left
 * later. Items of others come from a separate query that checks organisation and share lists, and
 * both ways of reading end in the same mapping from row to answer.
 */
import { buildSchema, graphql } from 'graphql'
import { Refusal } from '../refusal'
import type { Service } from '../server'
import type { SignedIn } from '../sessions'
import type { Store } from '../store'

/**
 * buildSchema attaches no resolvers, so the fields of Query and Mutation must bear the names of
 * the methods of the root object. The JSON scalar has no functions of its own either and lets
 * values through as they are.
 */
const schema = buildSchema(`
  scalar JSON

  type Share { users: [String!]!, accessLevels: [String!]! }

  type Item {
    key: ID!
    uid: String!
    type: String!
    payload: JSON
    share: Share!
    isShared: Boolean!
    readyOnly: Boolean!
    createdAt: String!
    updatedAt: String!
  }

  type Items { items: [Item!]!, sharedItems: [Item!]! }

  input StorePutInput { key: ID!, payload: JSON!, type: String! }
  input StorePatchData { value: JSON }
  input StorePatchInput { key: ID!, patchKey: String!, data: StorePatchData! }
  input StoreQueryInput { type: String! }
  input StoreShareInput { key: ID!, users: [String!]!, accessLevels: [String!]! }

  type Query {
    get(key: ID!, sharedBy: String): Item
    query(input: StoreQueryInput!): Items!
  }

  type Mutation {
    put(input: StorePutInput!): Item!
    patch(input: StorePatchInput!): Item!
    delete(key: ID!): Item
    share(input: StoreShareInput!): Item!
    clear(type: String!): Items!
  }
`)

export default function routes(app: Service): void {
  /** The storage service trusts the sessions of the main one, so its credentials are the session's. */
  app.post('/storage/V1/api/logon', async ({ user, headers }) => {
    const token = headers.authorization!.replace(/^Bearer /, '')
    return {
      AuthenticationResult: { AccessToken: token, IdToken: token },
      apikey: `organisation-${user.organisation}`,
    }
  })

  app.post('/storage/V1/share', async ({ user, input }) => {
    // Variables that are absent or null pass as none; a string such as '{"key":"a"}' is refused
    // with 422 before graphql sees it.
    const { query, variables, operationName } = input
    if (typeof (variables ?? {}) !== 'object') throw new Refusal(422, 'The variables could not be read.')
    // An error thrown by a method does not reject this promise: graphql puts it among the errors
    // of its result.
    return graphql({
      schema,
      source: String(query ?? ''),
      rootValue: new Items(app.store, user),
      variableValues: variables,
      operationName,
    })
  })
}

/**
 * The payload and both share lists are JSON text. An insert names neither list, so the defaults of
 * the table have to be text that can be parsed.
 */
interface Row {
  owner: number
  key: string
  type: string
  payload: string
  users: string
  access_levels: string
  created: string
  updated: string
}

/** The items as one user sees them: theirs to change, those of others to read where they are shared. */
class Items {
  constructor(
    private readonly store: Store,
    private readonly user: SignedIn,
  ) {}

  /**
   * For user 7, a sharedBy of "7" or none reads their own row; "9" goes through the shared query
   * with owner 9.
   */
  get({ key, sharedBy }: { key: string; sharedBy?: string }) {
    if (!sharedBy || sharedBy === String(this.user.id)) return this.own(key)
    return this.shared('owner = ? AND key = ?', [Number(sharedBy), key])[0]
  }

  query({ input: { type } }: { input: { type: string } }) {
    return { items: this.rows('type = ?', [type]), sharedItems: this.shared('type = ?', [type]) }
  }

  put({ input: { key, type, payload } }: { input: { key: string; type: string; payload: unknown } }) {
    // One moment serves both columns, so a new item starts with equal dates. On a conflict the
    // creation date and the share lists stay as they were.
    const now = new Date().toISOString()
    this.store.run(
      `INSERT INTO stored_items (owner, key, type, payload, created, updated) VALUES (?, ?, ?, ?, ?, ?)
       ON CONFLICT DO UPDATE SET type = excluded.type, payload = excluded.payload, updated = excluded.updated`,
      [this.user.id, key, type, JSON.stringify(payload), now, now],
    )
    return this.own(key)
  }

  patch({ input }: { input: { key: string; patchKey: string; data: { value?: unknown } } }) {
    // The merge is shallow: {"a":1,"b":2} with patchKey "b" and value 3 becomes {"a":1,"b":3}. A
    // missing value is stored as null, because JSON.stringify would drop an undefined one.
    const payload = {
      ...(this.mine(input.key).payload as object),
      [input.patchKey]: input.data.value ?? null,
    }
    return this.change(input.key, { payload: JSON.stringify(payload) })
  }

  share({ input }: { input: { key: string; users: string[]; accessLevels: string[] } }) {
    // An UPDATE that matches no row succeeds silently, so a missing item has to be caught first.
    // The new lists replace the old ones as a whole.
    this.mine(input.key)
    return this.change(input.key, {
      users: JSON.stringify(input.users),
      access_levels: JSON.stringify(input.accessLevels),
    })
  }

  delete({ key }: { key: string }) {
    const item = this.own(key)
    this.store.run('DELETE FROM stored_items WHERE owner = ? AND key = ?', [this.user.id, key])
    return item
  }

  clear({ type }: { type: string }) {
    const removed = this.query({ input: { type } })
    this.store.run('DELETE FROM stored_items WHERE owner = ? AND type = ?', [this.user.id, type])
    return removed
  }

  /**
   * The column names become part of the SQL text, so they must come from the code and not from
   * input; the values are bound in the same order.
   */
  private change(key: string, columns: Record<string, string>) {
    const names = Object.keys(columns).map((column) => `${column} = ?`)
    this.store.run(`UPDATE stored_items SET ${names.join()}, updated = ? WHERE owner = ? AND key = ?`, [
      ...Object.values(columns),
      new Date().toISOString(),
      this.user.id,
      key,
    ])
    return this.own(key)
  }

  private mine(key: string) {
    const item = this.own(key)
    if (!item) throw new Error('This no longer exists.')
    return item
  }

  private own(key: string) {
    return this.rows('key = ?', [key])[0]
  }

  /**
   * The owner is bound first, so the values of the condition follow the user's id.
   */
  private rows(condition: string, values: unknown[]) {
    return this.store
      .all<Row>(`SELECT * FROM stored_items WHERE owner = ? AND ${condition} ORDER BY created`, [
        this.user.id,
        ...values,
      ])
      .map((row) => this.seen(row))
  }

  /**
   * Here the values of the condition come first. The id and the level are compared as text, as the
   * lists hold strings: user 7 of level 3 matches users ["7"] or access levels ["3"].
   */
  private shared(condition: string, values: unknown[]) {
    return this.store
      .all<Row>(
        `SELECT stored_items.* FROM stored_items JOIN users AS owners ON owners.id = owner
         WHERE ${condition} AND org_id = ? AND owner <> ?
           AND (? IN (SELECT value FROM json_each(stored_items.users))
             OR ? IN (SELECT value FROM json_each(stored_items.access_levels)))
         ORDER BY created`,
        [
          ...values,
          this.user.organisation,
          this.user.id,
          String(this.user.id),
          String(this.user.accessLevel),
        ],
      )
      .map((row) => this.seen(row))
  }

  private seen({ owner, key, type, payload, users, access_levels, created, updated }: Row) {
    const share = {
      users: JSON.parse(users) as string[],
      accessLevels: JSON.parse(access_levels) as string[],
    }
    return {
      key,
      uid: String(owner),
      type,
      payload: JSON.parse(payload) as unknown,
      share,
      isShared: share.users.length + share.accessLevels.length > 0,
      readyOnly: owner !== this.user.id,
      createdAt: created,
      updatedAt: updated,
    }
  }
}
