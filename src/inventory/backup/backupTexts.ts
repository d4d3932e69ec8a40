/**
 * Holds the wording of the backup and restore steps twice, once for shops and once for
 * restaurants, and picks a set by the store's mode. Some entries are whole messages, others are
 * fragments that callers put into their own sentences or into a file name, so a changed fragment
 * has to fit wherever it is used.
 */
const shopTexts = {
  fileKind: "inventario",
  unnamedStore: "tienda",
  savedTitle: "Backup de inventario guardado",
  products: "productos",
  saveFailed: "No se pudo guardar la copia de seguridad de inventario.",
  reading: "Leyendo copia de inventario...",
  previewReady: "Vista previa de inventario lista. Confirma antes de restaurar.",
  heavyProducts: "productos",
  validProducts: "productos válidos",
  ofInventory: "de inventario",
  title: "Restaurar copia de seguridad",
  notice:
    "Quorvi validó el archivo antes de tocar datos. La restauración mezcla solo productos nuevos: las coincidencias y el inventario actual se conservan sin cambios.",
  productFigure: "Productos",
  restoring: "Restaurando inventario...",
  restored: (count: number) =>
    `Inventario mezclado: ${count} producto(s) nuevo(s). Coincidencias conservadas sin cambios.`,
  restoreFailed: "No se pudo restaurar la copia de inventario.",
  incomplete: "Este dispositivo aún no tiene todos los productos. Intenta de nuevo con conexión.",
};

/**
 * Derived from the shop's texts, so a key that is added there must also be given to the
 * restaurant's set before the code compiles.
 */
type BackupTexts = typeof shopTexts;

/**
 * `fileKind` and `unnamedStore` go into the file's name as they stand, while a store's own name
 * loses its accents first. That is why "menu" has no accent here: a restaurant without a usable
 * name or id gets a name that starts with "quorvi-menu-restaurante-".
 */
const restaurantTexts: BackupTexts = {
  fileKind: "menu",
  unnamedStore: "restaurante",
  savedTitle: "Respaldo del menú guardado",
  products: "platos, bebidas o insumos",
  saveFailed: "No se pudo guardar la copia de seguridad del menú.",
  reading: "Leyendo copia del menú...",
  previewReady: "Vista previa del menú lista. Confirma antes de restaurar.",
  heavyProducts: "elementos del menú",
  validProducts: "platos, bebidas o insumos válidos",
  ofInventory: "del menú",
  title: "Restaurar copia del menú",
  notice:
    "Quorvi validó el archivo antes de tocar datos. Solo se agregan platos, bebidas o insumos nuevos; las coincidencias y el menú actual se conservan sin cambios.",
  productFigure: "Elementos del menú",
  restoring: "Restaurando menú...",
  restored: (count) => `Menú restaurado: ${count} elemento(s) nuevo(s). Las coincidencias se conservaron sin cambios.`,
  restoreFailed: "No se pudo restaurar la copia del menú.",
  incomplete: "Este dispositivo aún no tiene todo el menú. Intenta de nuevo con conexión.",
};

/**
 * Returns one of the two shared objects, not a copy, so callers must not change it.
 */
export function getBackupTexts(restaurantMode: boolean): BackupTexts {
  return restaurantMode ? restaurantTexts : shopTexts;
}
