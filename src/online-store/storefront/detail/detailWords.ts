/** The texts around an opened product, which differ between shops and restaurants. */
export interface DetailWords {
  /**
   * Becomes the heading when a product has an empty name.
   */
  product: string;
  back: string;
  eyebrow: string;
  /** Stands in for the category of a product that has none. */
  shelf: string;
  /**
   * The order is fixed, since the wide layout picks each icon by position. The texts also serve as
   * React keys there, so no two in one set may be equal.
   */
  assurances: readonly [delivery: string, order: string, policies: string, stock: string];
  description: string;
  /**
   * The title above the product's attributes, shown only when there are some.
   */
  facts: string;
  /**
   * The wide layout uses the titles of delivery and exceptions as keys side by side, so they have
   * to differ.
   */
  delivery: Answer;
  exceptions: Answer;
}

interface Answer {
  title: string;
  text: string;
}

export const shopWords: DetailWords = {
  product: "Producto",
  back: "Volver a la tienda",
  eyebrow: "Detalle premium",
  shelf: "Producto disponible",
  assurances: ["Entrega coordinada", "Compra informada", "Politicas visibles", "Stock conectado"],
  description: "Descripcion del producto",
  facts: "Especificaciones",
  delivery: {
    title: "Entrega y disponibilidad",
    text: "La tienda confirma cobertura, tiempos y disponibilidad durante el pedido.",
  },
  exceptions: {
    title: "Cambios y garantia",
    text: "Consulta las politicas publicadas por la tienda antes de finalizar la compra.",
  },
};

/**
 * Fills the same slots as shopWords, but exceptions speaks of allergies and special requests here
 * instead of exchanges and warranty.
 */
export const restaurantWords: DetailWords = {
  product: "Plato o bebida",
  back: "Volver al restaurante",
  eyebrow: "Detalle del plato",
  shelf: "Disponible en el menú",
  assurances: ["Domicilio coordinado", "Pedido claro", "Politicas visibles", "Disponibilidad actualizada"],
  description: "Descripción del plato",
  facts: "Detalles",
  delivery: {
    title: "Domicilio y disponibilidad",
    text: "El restaurante confirma cobertura, tiempo estimado y disponibilidad durante el pedido.",
  },
  exceptions: {
    title: "Alergias y solicitudes",
    text: "Consulta al restaurante antes de finalizar el pedido si tienes alergias o solicitudes especiales.",
  },
};
