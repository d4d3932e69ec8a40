import { useMemo, useState } from "react";
import { asArray, capitalizeWords, toText } from "../../core/rules/text";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import type { FormStore } from "./form/formStore";

const BUILT_IN_TYPES = ["Talla", "Color", "Tamaño"];
/** Stand for "another one" in lists, and are no types themselves. */
const NO_TYPES = ["Otro", "Crear"];

/** The types of variants that a store has added to those of every store. */
export function normalizeVariableTypes(types: readonly unknown[]): string[] {
  const names = types.map((type) => toText(type).trim());
  return [...new Set(names)]
    .filter((name) => name && ![...BUILT_IN_TYPES, ...NO_TYPES].includes(name))
    .sort((a, b) => a.localeCompare(b, "es"));
}

/** Where the device keeps them. */
export const getVariableTypesKey = (storeId: string) => `quorvi-variable-types:${storeId}`;

/**
 * What kinds of variants there can be, and the way to add one. The device keeps them too: a type that was made without a
 * network reaches the store with the next type, or the next variant of its kind.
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
    /** Adds one that the store lacks: an older product brings it, or it was made without a network. */
    async share(type: string): Promise<void> {
      if (![...BUILT_IN_TYPES, ...asArray(variableTypes)].includes(type)) await keep(type);
    },
    /** The type as it is written; none, after saying so, for a name that says nothing. */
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
