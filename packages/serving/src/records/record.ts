/** Hears of each change. */
const LISTENER = Symbol('listener')
/** What a map or a set lies in. */
const OWNER = Symbol('owner')
const OWNER_OF_VALUES = Symbol('owner of values')

/** In a map of records, the key says which one has come or gone. */
type Listener = (key?: unknown) => void
type Owner = { [LISTENER]: Listener }
type Collection = (Map<unknown, unknown> | Set<unknown>) & { [OWNER]?: Owner }

/** Owns what must not change, since nobody would save that. */
const NOBODY: Owner = {
  [LISTENER]() {
    throw new TypeError('Only what lies in a record can be changed.')
  },
}

/**
 * Something that the server remembers and that changes, such as a person. It tells by itself that it has changed, also in
 * its maps and sets, and is saved for that. Lists and objects in it are frozen: whoever wants others puts them in their
 * place.
 */
export function record<Values extends object>(values: Values): Values {
  const own = hide({ ...values }, LISTENER, () => {})
  settleAll(own, own)
  return new Proxy(own, TELLING) as Values & Owner
}

/** Adds to a record what does not outlast the server. */
export function withPassing<Values extends object, Passing extends object>(record: Values, passing: Passing) {
  for (const [key, value] of Object.entries(passing)) hide(record, key, value)
  return record as Values & Passing
}

/** Hears from now on of all that changes in a record, or which entries of a map are others. Nothing else may change. */
export function listen(value: unknown, listener: Listener): void {
  if (value instanceof Map) adopt(value, { [LISTENER]: listener }, NOBODY)
  else if (isRecord(value)) hide(value, LISTENER, listener)
  else settle(value, NOBODY)
}

const TELLING: ProxyHandler<Owner> = {
  set(values, key, value) {
    if (Reflect.get(values, key) === value) return true
    const isPassing = key in values && !Object.prototype.propertyIsEnumerable.call(values, key)
    if (isPassing) return Reflect.set(values, key, value)
    values[LISTENER]()
    return Reflect.set(values, key, settle(value, values))
  },
  deleteProperty(values, key) {
    values[LISTENER]()
    return Reflect.deleteProperty(values, key)
  },
}

/** What comes to lie in a record tells it of its changes, or cannot change. */
function settle(value: unknown, owner: Owner): unknown {
  if (typeof value !== 'object' || value === null || isRecord(value)) return value
  if (value instanceof Map || value instanceof Set) {
    const { [OWNER]: other } = value as Collection
    if (other === owner) return value
    if (!other) return adopt(value, owner)
    // It goes on belonging to the other record.
    return adopt(value instanceof Map ? new Map(value) : new Set(value), owner)
  }
  if (Object.isFrozen(value)) return value
  const kind = value.constructor ?? Object
  if (kind !== Object && kind !== Array)
    throw new TypeError(`Nobody can save a ${kind.name}. It belongs to what is passing.`)
  settleAll(value, owner)
  return Object.freeze(value)
}

function settleAll(values: object, owner: Owner): void {
  for (const [key, value] of Object.entries(values)) Reflect.set(values, key, settle(value, owner))
}

/** Whoever has made it may go on filling it. */
function adopt(collection: Collection, owner: Owner, ownerOfValues = owner): Collection {
  if (collection instanceof Map) {
    for (const [key, value] of collection)
      Map.prototype.set.call(collection, key, settle(value, ownerOfValues))
    hide(collection, OWNER_OF_VALUES, ownerOfValues)
  }
  Object.setPrototypeOf(collection, (collection instanceof Map ? TellingMap : TellingSet).prototype)
  return hide(collection, OWNER, owner)
}

const isRecord = (value: unknown): value is Owner => LISTENER in (value as object)

function hide<Target extends object, Key extends PropertyKey, Value>(target: Target, key: Key, value: Value) {
  return Object.defineProperty(target, key, { value, writable: true, configurable: true }) as Target &
    Record<Key, Value>
}

class TellingMap extends Map<unknown, unknown> {
  declare [OWNER]: Owner
  declare [OWNER_OF_VALUES]: Owner

  override set(key: unknown, value: unknown): this {
    if (this.get(key) === value && this.has(key)) return this
    this[OWNER][LISTENER](key)
    return super.set(key, settle(value, this[OWNER_OF_VALUES]))
  }
  override delete(key: unknown): boolean {
    if (this.has(key)) this[OWNER][LISTENER](key)
    return super.delete(key)
  }
  override clear(): void {
    for (const key of this.keys()) this[OWNER][LISTENER](key)
    super.clear()
  }
}

class TellingSet extends Set<unknown> {
  declare [OWNER]: Owner

  override add(value: unknown): this {
    if (!this.has(value)) this[OWNER][LISTENER]()
    return super.add(value)
  }
  override delete(value: unknown): boolean {
    if (this.has(value)) this[OWNER][LISTENER]()
    return super.delete(value)
  }
  override clear(): void {
    this[OWNER][LISTENER]()
    super.clear()
  }
}
