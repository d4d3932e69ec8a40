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
  parts: {
    variants: {
      title: "Añadir variables",
      description:
        "Crea tallas, colores, tamaños u opciones del producto. Puedes asignar precio diferente por variable.",
      count: "variable(s)",
    },
    addons: {
      title: "Añadir Opcionales",
      description: "Agrega extras que el cliente puede sumar al producto, como empaque o personalizaciones.",
      count: "opcional(es)",
    },
  },
  recipe: {
    title: "Asignar stock por componentes",
    description: "Configura que grupos internos descuenta este producto.",
    noGroups: "Configura el stock por componentes y crea el primer grupo desde allí.",
    none: "Sin grupos asignados. El producto usa stock propio.",
  },
  newCategory: { title: "Nueva categoria", example: "Ej. Camisetas" },
  componentGroup: {
    title: "Grupo interno de componentes",
    description:
      "No aparece en catalogo ni caja. Sirve para administrar accesorios o materiales que despues consumen productos normales o sus variables.",
    component: "componente",
    stock: "Stock",
    componentStock: "Stock del componente",
    empty: "Aun no hay componentes en este grupo.",
    createProduct: "Crear productos con estos componentes",
    notSaved: "Guarda el grupo antes de crear productos con estos componentes.",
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
  parts: {
    variants: {
      title: "Presentaciones",
      description:
        "Crea tamaños, porciones o formatos que el comensal debe elegir; cada uno puede tener precio y disponibilidad propios.",
      count: "presentación(es)",
    },
    addons: {
      title: "Adiciones y extras",
      description: "Agrega salsas, acompañamientos, toppings o preparaciones que el comensal puede sumar.",
      count: "adición(es)",
    },
  },
  recipe: {
    title: "Relacionar receta e insumos",
    description: "Define qué ingredientes o preparaciones consume este plato.",
    noGroups: "",
    none: "Sin receta relacionada. La disponibilidad se controla directamente en el plato.",
  },
  newCategory: { title: "Nueva categoría del menú", example: "Ej. Entradas, bebidas o postres" },
  componentGroup: {
    title: "Receta o grupo interno de insumos",
    description:
      "No aparece como plato en el menú. Reúne ingredientes o preparaciones y calcula cuántas porciones puedes servir.",
    component: "insumo",
    stock: "Existencias",
    componentStock: "Existencias",
    empty: "Aún no hay ingredientes ni preparaciones en este grupo.",
    createProduct: "Crear plato con esta receta",
    notSaved: "Guarda la receta antes de relacionarla con platos.",
  },
};

export function getProductFormTexts(restaurantMode: boolean): ProductFormTexts {
  return restaurantMode ? restaurantTexts : shopTexts;
}
