/** The order matters, because longer words must be replaced before those that they contain. */
const RULES: readonly (readonly [pattern: RegExp, replacement: string])[] = [
  [/\bproductos\b/gi, "platos o bebidas"],
  [/\bproducto\b/gi, "plato o bebida"],
  [/\binventario\b/gi, "menú"],
  [/\btiendas\b/gi, "restaurantes"],
  [/\btienda\b/gi, "restaurante"],
  [/\bventas\b/gi, "pedidos"],
  [/\bventa\b/gi, "pedido"],
  [/\bvariables\b/gi, "presentaciones"],
  [/\bvariable\b/gi, "presentación"],
  [/\bopcionales\b/gi, "adiciones"],
  [/\bopcional\b/gi, "adición"],
  [/\bstock\b/gi, "existencias"],
  [/catálogos?/gi, "menú"],
  [/\bcatalogos?\b/gi, "menú"],
];

/** Replaces a shop's words in the import's texts by those of a restaurant. */
export const toRestaurantWording = (text = ""): string =>
  RULES.reduce((adapted, [pattern, replacement]) => adapted.replace(pattern, replacement), text);
