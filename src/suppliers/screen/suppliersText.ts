/** The texts of the page of suppliers for shops. */
const suppliersPageText = {
  eyebrow: "Compras y proveedores",
  title: "Proveedores",
  description: "Controla quién te vende mercancía, tus compras, sus facturas y lo que debes.",
  actionsAriaLabel: "Acciones de proveedores",
  purchaseMenuAction: "Entrada de mercancía",
  supplierMetric: "Proveedores",
  recentPurchasesMetric: "Compras recientes",
  recentPurchasesDetail: "Últimos movimientos",
  supplierSearchPlaceholder: "Buscar proveedor...",
  // The "(s)" ending serves every count, so 1 gives "1 producto(s)" and 5 gives "5 producto(s)".
  // The parameter needs its type written out here, because nothing else gives one to this object,
  // and the restaurant texts take theirs from it.
  linkedItemCount: (count: number) => `${count} producto(s)`,
  supplierPurchaseAction: "Entrada",
  createItemAction: "Crear producto",
  emptySuppliersTitle: "Aun no hay proveedores",
  emptySuppliersDescription: "Crea el primero y asocia productos de tu inventario.",
  linkedItemsLabel: "Productos asociados",
  linkedItemsSearchPlaceholder: "Filtrar productos...",
  // Takes the stock as text, so the caller has to turn the number into words or digits first.
  // Nothing is rounded or formatted here: "7" becomes "Stock 7".
  existenceLabel: (stock: string) => `Stock ${stock}`,
  emptyItems: "No hay productos cargados.",
  noMatchingItems: "No hay productos que coincidan con el filtro.",
  standaloneInvoiceDescription: "No crea proveedor, deuda, inventario ni movimiento financiero.",
  standaloneInvoicePlaceholder: "Ej: insumos, empaques, papeleria...",
  purchaseModalTitle: "Entrada de mercancía",
  purchaseBackLabel: "Entrada de mercancia",
  itemFieldLabel: "Producto",
  itemPickerPlaceholder: "Seleccionar producto",
  itemPickerTitle: "Seleccionar producto",
  quantityLabel: "Cantidad",
  oldDebtAdvice: "¿Ya está en el inventario? Anota la deuda en Finanzas → Deudas: aquí la mercancía entra otra vez.",
  purchaseSubmitAction: "Registrar entrada",
  purchaseSubmittingAction: "Registrando...",
  insufficientFundsConfirmation:
    "El capital disponible parece menor al pago. ¿Quieres registrar el pago de todos modos?",
  invoiceScannerTitle: "Escáner Inteligente de Facturas",
  invoiceScannerBackLabel: "Escáner inteligente",
};

/**
 * Derived from the shop texts, which makes that object the list of keys. A key added or removed
 * there stops the restaurant texts from compiling until they follow. The object has no `as const`,
 * so its values count as plain strings and the restaurant wording can differ freely, while
 * functions have to keep their parameters and return text.
 */
export type SuppliersText = typeof suppliersPageText;

/** The texts for restaurants, which buy the ingredients of their dishes. */
const restaurantSuppliersPageText: SuppliersText = {
  eyebrow: "Compras e insumos",
  title: "Proveedores",
  description:
    "Controla quién abastece ingredientes, bebidas, empaques y preparaciones. Registra compras, facturas y deudas con trazabilidad.",
  actionsAriaLabel: "Acciones de compras y proveedores",
  purchaseMenuAction: "Registrar compra de insumos",
  supplierMetric: "Proveedores",
  recentPurchasesMetric: "Compras de insumos",
  recentPurchasesDetail: "Últimas entradas",
  supplierSearchPlaceholder: "Buscar proveedor de insumos...",
  // Only exactly 1 takes the singular: 0 gives "0 insumos o preparaciones", as Spanish does. The
  // type of `count` comes from `SuppliersText`, so it needs no annotation.
  linkedItemCount: (count) => `${count} ${count === 1 ? "insumo o preparación" : "insumos o preparaciones"}`,
  supplierPurchaseAction: "Registrar compra",
  createItemAction: "Crear insumo",
  emptySuppliersTitle: "Aún no hay proveedores",
  emptySuppliersDescription: "Crea el primero y asocia ingredientes, bebidas o preparaciones del menú.",
  linkedItemsLabel: "Insumos y preparaciones asociados",
  linkedItemsSearchPlaceholder: "Filtrar insumos o preparaciones...",
  // Has to accept the same ready-made text as the shop version, since callers don't know which of
  // the two they hold.
  existenceLabel: (stock) => `Existencia ${stock}`,
  emptyItems: "No hay insumos ni preparaciones cargados.",
  noMatchingItems: "No hay insumos ni preparaciones que coincidan con el filtro.",
  standaloneInvoiceDescription: "No crea proveedor, deuda, movimiento de existencias ni movimiento financiero.",
  standaloneInvoicePlaceholder: "Ej.: ingredientes, bebidas, empaques o utensilios...",
  purchaseModalTitle: "Compra de insumos",
  purchaseBackLabel: "Compra de insumos",
  itemFieldLabel: "Insumo o preparación",
  itemPickerPlaceholder: "Seleccionar insumo o preparación",
  itemPickerTitle: "Seleccionar insumo o preparación",
  quantityLabel: "Cantidad recibida",
  oldDebtAdvice:
    "¿Ya está en las existencias? Anota la deuda en Caja y resultados → Deudas y cuentas por cobrar: aquí los insumos entran otra vez.",
  purchaseSubmitAction: "Registrar compra",
  purchaseSubmittingAction: "Registrando compra...",
  insufficientFundsConfirmation:
    "El disponible financiero parece menor al pago. ¿Quieres registrar el pago de todos modos?",
  invoiceScannerTitle: "Escáner de facturas de insumos",
  invoiceScannerBackLabel: "Facturas de insumos",
};

/**
 * Returns one of two objects that live as long as the module, not a copy. Repeated calls with the
 * same mode give the same reference, so it can be compared by identity, but a change to a returned
 * object would show up for all who use that set.
 */
export const getSuppliersText = (restaurantMode: boolean): SuppliersText =>
  restaurantMode ? restaurantSuppliersPageText : suppliersPageText;
