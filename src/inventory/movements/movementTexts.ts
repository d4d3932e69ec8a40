const shopLabels = {
  allSelection: "Todos los productos",
  selectedCount: (count: number) => (count === 1 ? "1 producto seleccionado" : `${count} productos seleccionados`),
  missingSelection: "Selecciona al menos un producto.",
  shareTitle: "Informe de movimientos",
  shareText: "Informe de movimientos de inventario generado en Quorvi.",
  modalTitle: "Informe de movimientos",
  introTitle: "Informe de inventario",
  introDescription:
    "Incluye entradas por compras y stock manual, salidas por ventas o despachos contra entrega y ajustes de verificacion registrados.",
  scopeLabel: "Productos",
  allOptionLabel: "Todos los productos",
  allOptionDescription: "Incluye cualquier producto con movimientos en el periodo.",
  selectedOptionLabel: "Escoger productos",
  selectedOptionDescription: "Permite seleccionar uno o varios productos.",
  scopeModalTitle: "Productos del informe",
  pickerAction: "Seleccionar productos",
  pickerTitle: "Seleccionar productos",
  searchPlaceholder: "Buscar producto, categoria o codigo",
  itemFallback: "Producto",
  emptySearch: "No se encontraron productos.",
};

export type MovementReportLabels = typeof shopLabels;

const restaurantLabels: MovementReportLabels = {
  allSelection: "Todo el menú e insumos",
  selectedCount: (count) => (count === 1 ? "1 elemento seleccionado" : `${count} elementos seleccionados`),
  missingSelection: "Selecciona al menos un plato, bebida o insumo.",
  shareTitle: "Movimientos del menú e insumos",
  shareText: "Informe de movimientos de platos, bebidas e insumos generado en Quorvi.",
  modalTitle: "Movimientos del menú e insumos",
  introTitle: "Control de existencias",
  introDescription:
    "Incluye entradas por compras y ajustes manuales, salidas por pedidos y correcciones de existencias registradas.",
  scopeLabel: "Menú e insumos",
  allOptionLabel: "Todo el menú e insumos",
  allOptionDescription: "Incluye platos, bebidas e insumos con movimientos durante el periodo.",
  selectedOptionLabel: "Elegir elementos",
  selectedOptionDescription: "Permite elegir platos, bebidas o insumos específicos.",
  scopeModalTitle: "Contenido del informe",
  pickerAction: "Elegir platos, bebidas o insumos",
  pickerTitle: "Elegir menú e insumos",
  searchPlaceholder: "Buscar plato, bebida, insumo, categoría o código",
  itemFallback: "Elemento sin nombre",
  emptySearch: "No se encontraron platos, bebidas ni insumos.",
};

export const movementReportLabels = (restaurantMode: boolean): MovementReportLabels =>
  restaurantMode ? restaurantLabels : shopLabels;

const shopPdfLabels = {
  defaultSelection: "Todos los productos",
  title: "Informe de movimientos de inventario",
  itemColumn: "Producto",
  sourceColumn: "Movimiento",
  entryColumn: "Entrada",
  exitColumn: "Salida",
  stockBeforeColumn: "Stock antes",
  stockAfterColumn: "Stock despues",
  netColumn: "Neto",
  movementMetric: "Movimientos",
  entryMetric: "Entradas",
  exitMetric: "Salidas",
  netMetric: "Variacion neta",
  itemMetric: "Productos",
  footer: "Fuente: movimientos disponibles. Los saldos se reconstruyen cuando el origen no guardo el stock exacto.",
};

export type MovementPdfLabels = typeof shopPdfLabels;

const restaurantPdfLabels: MovementPdfLabels = {
  defaultSelection: "Todo el menú e insumos",
  title: "Movimientos del menú e insumos",
  itemColumn: "Plato / insumo",
  sourceColumn: "Origen",
  entryColumn: "Ingreso",
  exitColumn: "Consumo",
  stockBeforeColumn: "Antes",
  stockAfterColumn: "Despues",
  netColumn: "Balance",
  movementMetric: "Movimientos",
  entryMetric: "Ingresos",
  exitMetric: "Consumos",
  netMetric: "Balance neto",
  itemMetric: "Platos e insumos",
  footer: shopPdfLabels.footer,
};

export const movementPdfLabels = (restaurantMode: boolean): MovementPdfLabels =>
  restaurantMode ? restaurantPdfLabels : shopPdfLabels;

const RESTAURANT_WORDS: readonly (readonly [RegExp, string])[] = [
  [/\bventas\b/gi, "pedidos"],
  [/\bventa\b/gi, "pedido"],
  [/\binventario\b/gi, "existencias"],
  [/\bproductos\b/gi, "platos o bebidas"],
  [/\bproducto\b/gi, "plato o bebida"],
];

export const toRestaurantMovementWording = (source: string): string =>
  RESTAURANT_WORDS.reduce((text, [word, replacement]) => text.replace(word, replacement), source);
