import { useMemo, useState } from "react";
import { asArray, capitalizeWords, toText } from "../../core/rules/text";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import type { FormStore } from "./form/formStore";

const BUILT_IN_TYPES = ["Talla", "Color", "Tamaño"];
/** These names mean "another one" in lists, and aren't types themselves. */
const NO_TYPES = ["Otro", "Crear"];

/** Returns the types of variants that a store has added to the built-in ones. */
export function normalizeVariableTypes(types: readonly unknown[]): string[] {
  const names = types.map((type) => toText(type).trim());
  return [...new Set(names)]
    .filter((name) => name && ![...BUILT_IN_TYPES, ...NO_TYPES].includes(name))
    .sort((a, b) => a.localeCompare(b, "es"));
}

/** Returns the key under which the device keeps a store's types. */
export const getVariableTypesKey = (storeId: string) => `quorvi-variable-types:${storeId}`;

/**
 * Provides the types of variants, and a way to add one. The device keeps them too. A type that was created without a
 * network reaches the store with the next type, or with the next variant of this type.
 */
export function useVariableTypes(store: FormStore) {
  const { storeId, variableTypes, saveVariableTypes, showNotification } = store;
  const key = getVariableTypesKey(storeId);
  const [onDevice, setOnDevice] = useState(() => asArray(readStoredJson(key)));
  const own = useMemo(
    () => normalizeVariableTypes([...asArray(variableTypes), ...onDevice]),
    [variableTypes, onDevice],
  );

  const keep = async (type: string): Promise<boolean> => {
    const types = normalizeVariableTypes([...own, type]);
    setOnDevice(types);
    writeStored(key, JSON.stringify(types));
    return saveVariableTypes(types).catch(() => false);
  };
  return {
    types: [...BUILT_IN_TYPES, ...own],
    /** Adds a type that the store lacks, because it comes from an older product or was created without a network. */
    async share(type: string): Promise<void> {
      if (![...BUILT_IN_TYPES, ...asArray(variableTypes)].includes(type)) await keep(type);
    },
    /** Returns the type as it is written. Returns an empty text, after telling the person, if the name isn't usable. */
    async create(name: string): Promise<string> {
      const type = capitalizeWords(name.trim());
      if (!type || NO_TYPES.includes(type)) {
        showNotification("Escribe el tipo de variable que quieres crear.", "error");
        return "";
      }
      const isSynced = await keep(type);
      if (isSynced) showNotification("Tipo de variable guardado y sincronizado.");
      else showNotification("Tipo guardado localmente. No se pudo sincronizar ahora.", "info");
      return type;
    },
  };
}
