/** The messages about publishing. Restaurants have a digital menu where shops have a catalog. */
const shopTexts = {
  offline: "Actualizar catalogo requiere conexion.",
  storeUnknown: "No se pudo confirmar la tienda para publicar el catalogo.",
  nameless: "Para publicar el catálogo, entra con tu cuenta de Google.",
  catalog_disabled: "Activa el catalogo antes de actualizarlo.",
  catalog_blocked:
    "Catalogo bloqueado por revision de seguridad. Sube las fotos de identificacion para solicitar reactivacion.",
  inventory_loading: "Espera a que cargue el inventario para actualizar el catalogo.",
  failed: "No se pudo actualizar el catalogo.",
  // The step is inserted as it is, so a caller passing "canonical-published" shows exactly that in
  // the parentheses.
  describePending: (step: string) => `Catalogo actualizado. Sincronización auxiliar pendiente (${step}).`,
  describeSuccess: (count: number) => `Catalogo actualizado: ${count} productos publicados.`,
};

/**
 * Derived from the shop's texts, so a message that is added there doesn't compile until
 * restaurants have it too, with the same parameters.
 */
export type PublicationTexts = typeof shopTexts;

const restaurantTexts: PublicationTexts = {
  offline: "Actualizar el menú digital requiere conexión.",
  storeUnknown: "No se pudo confirmar el restaurante para publicar el menú.",
  nameless: "Para publicar el menú digital, entra con tu cuenta de Google.",
  catalog_disabled: "Activa el menú digital antes de publicarlo.",
  catalog_blocked:
    "Menú digital bloqueado por revisión de seguridad. Sube las fotos de identificación para solicitar su reactivación.",
  inventory_loading: "Espera a que carguen los platos y bebidas para actualizar el menú.",
  failed: "No se pudo actualizar el menú digital.",
  // The parameter gets its type from the annotation of the whole object, so it must stay
  // compatible with the shop's function.
  describePending: (step) => `Menú actualizado. Sincronización auxiliar pendiente (${step}).`,
  describeSuccess: (count) => `Menú actualizado: ${count} platos y bebidas publicados.`,
};

/**
 * Returns one of the two shared objects, not a copy, so callers must not change it. For a
 * restaurant, `describeSuccess(12)` gives "Menú actualizado: 12 platos y bebidas publicados."
 */
export const getPublicationTexts = (isRestaurant: boolean) => (isRestaurant ? restaurantTexts : shopTexts);
