const shopTexts = {
  product: { new: "Nuevo Producto", edit: "Editar Producto", backLayer: "Editar producto" },
  component_group: {
    new: "Componentes para armar productos",
    edit: "Editar componentes",
    backLayer: "Editar componentes",
  },
  name: "Nombre *",
  price: "Venta",
  stock: "Stock Inicial",
  variants: "variable(s)",
  save: "Guardar producto",
  noCategories: 'Abre Categoria y pulsa "Crear categoria" para organizar inventario y catalogo publico.',
  subcategory: {
    example: "Ej. Portatiles, Gaming, Accesorios...",
    note: "Las subcategorias usadas en esta categoria quedaran disponibles para otros productos.",
  },
  attributes: {
    title: "Anadir atributos",
    description:
      "Agrega marca, tamano de pantalla, tipo de grafica, bateria u otras especificaciones para filtros y busquedas inteligentes.",
    note: "Los nombres creados quedan disponibles en el siguiente producto.",
  },
  description: "Características / descripción",
  newCategory: { title: "Nueva categoria", example: "Ej. Camisetas" },
  componentGroup: {
    title: "Grupo interno de componentes",
    description:
      "No aparece en catalogo ni caja. Sirve para administrar accesorios o materiales que despues consumen productos normales o sus variables.",
    component: "componente",
    stock: "Stock",
    componentStock: "Stock del componente",
    empty: "Aun no hay componentes en este grupo.",
  },
};

export type ProductFormTexts = typeof shopTexts;

const restaurantTexts: ProductFormTexts = {
  product: { new: "Nuevo plato o bebida", edit: "Editar plato o bebida", backLayer: "Editar plato o bebida" },
  component_group: {
    new: "Nueva preparación o grupo de insumos",
    edit: "Editar ingredientes",
    backLayer: "Editar ingredientes",
  },
  name: "Nombre del plato, bebida o preparación *",
  price: "Precio",
  stock: "Porciones o cantidad disponible (opcional)",
  variants: "presentación(es)",
  save: "Guardar",
  noCategories: 'Abre Categoria y pulsa "Crear categoria" para organizar la carta y agilizar la toma de pedidos.',
  subcategory: {
    example: "Ej. Entradas, Parrilla, Sin alcohol...",
    note: "Las subcategorías usadas aquí quedarán disponibles para otros platos y bebidas.",
  },
  attributes: {
    title: "Detalles del plato",
    description:
      "Agrega tamaño, nivel de picante, tipo de dieta u otros detalles útiles para el equipo y los comensales.",
    note: "Los detalles creados quedarán disponibles para el siguiente plato o bebida.",
  },
  description: "Descripción y detalles del plato",
  newCategory: { title: "Nueva categoría del menú", example: "Ej. Entradas, bebidas o postres" },
  componentGroup: {
    title: "Receta o grupo interno de insumos",
    description:
      "No aparece como plato en el menú. Reúne ingredientes o preparaciones y calcula cuántas porciones puedes servir.",
    component: "insumo",
    stock: "Existencias",
    componentStock: "Existencias",
    empty: "Aún no hay ingredientes ni preparaciones en este grupo.",
  },
};

export function getProductFormTexts(restaurantMode: boolean): ProductFormTexts {
  return restaurantMode ? restaurantTexts : shopTexts;
}
