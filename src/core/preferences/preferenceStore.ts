/**
 * What a person set on this device. Whatever is stored or passed in, a reader gets a valid value; and a misspelt name
 * fails at once, where it would otherwise make a key of its own.
 */
export interface PreferenceDefinition<Value extends string = string> {
  key: string;
  /** Turns any value, or none, into one that can be used. */
  normalize: (value: unknown) => Value;
}

type Definitions = Record<string, PreferenceDefinition>;
type ValueOf<Definition> = Definition extends PreferenceDefinition<infer Value> ? Value : never;

export class NativeStorageError extends Error {
  override name = "NativeStorageError";
  constructor(readonly code: "invalid-preference" | "unknown-preference") {
    super(code);
  }
}

interface PreferenceStoreOptions<Known extends Definitions> {
  definitions: Known;
  getStorage?: () => Storage | undefined;
}

export function createPreferenceStore<Known extends Definitions>({
  definitions,
  getStorage = () => globalThis.localStorage,
}: PreferenceStoreOptions<Known>) {
  for (const { key, normalize } of Object.values(definitions)) {
    if (!key || typeof normalize !== "function") throw new NativeStorageError("invalid-preference");
  }

  function find<Name extends keyof Known>(name: Name): PreferenceDefinition<ValueOf<Known[Name]>> {
    if (!Object.hasOwn(definitions, name)) throw new NativeStorageError("unknown-preference");
    return definitions[name] as PreferenceDefinition<ValueOf<Known[Name]>>;
  }

  return Object.freeze({
    read<Name extends keyof Known>(name: Name): ValueOf<Known[Name]> {
      const { key, normalize } = find(name);
      try {
        return normalize(getStorage()?.getItem(key) ?? undefined);
      } catch {
        return normalize(undefined);
      }
    },
    /** The value as it now counts, whether or not it could be kept. */
    write<Name extends keyof Known>(name: Name, value: unknown): ValueOf<Known[Name]> {
      const { key, normalize } = find(name);
      const normalized = normalize(value);
      try {
        getStorage()?.setItem(key, normalized);
      } catch {
        // A device that keeps nothing still shows what was chosen.
      }
      return normalized;
    },
  });
}
