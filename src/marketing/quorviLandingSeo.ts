/**
 * Holds the Spanish title and description that present Quorvi's home page, as plain constants.
 */
export const LANDING_SEO_TITLE = "Quorvi | App para administrar negocios, inventario y finanzas";
export const LANDING_SEO_DESCRIPTION =
  "Administra tu negocio con Quorvi: ventas POS, inventario, clientes, fiados, pedidos y finanzas. Organiza la información contable desde celular y computador en Colombia.";
