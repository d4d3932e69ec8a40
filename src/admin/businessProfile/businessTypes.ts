/** The kinds of business that a store can be. */
const BUSINESS_TYPES = Object.freeze({
  RETAIL: "retail",
  RESTAURANT: "restaurant",
  GROCERY: "grocery",
  WAREHOUSE: "warehouse",
  BEAUTY: "beauty",
  SERVICES: "services",
});

export type BusinessType = (typeof BUSINESS_TYPES)[keyof typeof BUSINESS_TYPES];

interface BusinessTypeDefinition {
  id: BusinessType;
  title: string;
  shortTitle: string;
  description: string;
  examples: string;
  /** For whoever reads themselves in the examples, and does better with another kind. */
  advice?: string;
  icon: string;
  /** False for kinds that are announced but can't be chosen yet. */
  available: boolean;
}

/** Goods that are sold out can't be sold, and a new product has no stock. */
const ADVICE_FOR_SERVICES = "Por ahora elige Comercio y productos. Dale a cada servicio un stock alto.";

export const businessTypeDefinitions: readonly BusinessTypeDefinition[] = [
  {
    id: "retail",
    title: "Comercio y productos",
    shortTitle: "Comercio",
    description: "Tienda física, tienda online o venta de productos especializados.",
    examples: "Moda, tecnología, hogar, regalos y emprendimientos",
    icon: "shopping-bag",
    available: true,
  },
  {
    id: "restaurant",
    title: "Restaurantes y alimentos",
    shortTitle: "Restaurante",
    description: "Operación de mesas, cocina, caja, domicilios y menú por QR.",
    examples: "Restaurantes, bares, cafés, panaderías y comidas rápidas",
    advice: "¿Fías o haces tortas por encargo? Elige Comercio y productos.",
    icon: "utensils",
    available: true,
  },
  {
    id: "grocery",
    title: "Tiendas y minimercados",
    shortTitle: "Minimercado",
    description: "Venta ágil, códigos, inventario, productos por peso y fiados.",
    examples: "Tiendas de barrio, minimercados y mercados especializados",
    icon: "store",
    available: true,
  },
  {
    id: "warehouse",
    title: "Bodegas y distribución",
    shortTitle: "Bodega",
    description: "Inventario, proveedores, precios mayoristas y venta por volumen.",
    examples: "Mayoristas, depósitos, distribuidores y centros de abastecimiento",
    icon: "warehouse",
    available: true,
  },
  {
    id: "beauty",
    title: "Belleza y bienestar",
    shortTitle: "Belleza",
    description: "Agenda, profesionales, recursos, servicios y pagos por cita.",
    examples: "Estilistas, uñas, barberías, spas y centros de estética",
    advice: ADVICE_FOR_SERVICES,
    icon: "sparkles",
    available: false,
  },
  {
    id: "services",
    title: "Servicios con citas",
    shortTitle: "Servicios",
    description: "Reservas, disponibilidad, clientes, anticipos y seguimiento.",
    examples: "Consultorios, talleres, asesorías y servicios profesionales",
    advice: ADVICE_FOR_SERVICES,
    icon: "calendar",
    available: false,
  },
];

export function getBusinessTypeDefinition(typeId: unknown): BusinessTypeDefinition | null {
  return businessTypeDefinitions.find(({ id }) => id === typeId) ?? null;
}

export function isBusinessTypeAvailable(typeId: unknown): typeId is BusinessType {
  return getBusinessTypeDefinition(typeId)?.available === true;
}

export const BUSINESS_CAPABILITIES = Object.freeze({
  INVENTORY: "inventory",
  CATALOG: "catalog",
  SUPPLIERS: "suppliers",
  WEIGHT_SALES: "weightSales",
  WHOLESALE: "wholesale",
  MADE_TO_ORDER: "madeToOrder",
  CREDIT: "credit",
  CASHIER: "cashier",
  IMPORTS: "imports",
  INTERNAL_CHAT: "internalChat",
});

export type BusinessCapability = (typeof BUSINESS_CAPABILITIES)[keyof typeof BUSINESS_CAPABILITIES];

export interface BusinessCapabilityDefinition {
  id: BusinessCapability;
  title: string;
  description: string;
  icon: string;
}

const businessCapabilityDefinitions: readonly BusinessCapabilityDefinition[] = [
  {
    id: "inventory",
    title: "Productos e inventario",
    description: "Crea productos y controla stock, alertas y movimientos.",
    icon: "package",
  },
  {
    id: "catalog",
    title: "Catálogo y ventas online",
    description: "Publica productos o menú y recibe pedidos desde internet.",
    icon: "globe",
  },
  {
    id: "suppliers",
    title: "Proveedores y compras",
    description: "Organiza abastecimiento, costos y proveedores.",
    icon: "truck",
  },
  {
    id: "weightSales",
    title: "Ventas por peso",
    description: "Habilita precios y cantidades por kilogramo, gramo o libra.",
    icon: "scale",
  },
  {
    id: "wholesale",
    title: "Ventas al por mayor",
    description: "Muestra precios y configuración mayorista al crear productos.",
    icon: "boxes",
  },
  {
    id: "madeToOrder",
    title: "Productos por encargo",
    description: "Activa producción, checklist, anticipos y seguimiento.",
    icon: "clipboard",
  },
  {
    id: "credit",
    title: "Fiados y cuentas por cobrar",
    description: "Habilita ventas fiadas y seguimiento de saldos.",
    icon: "wallet",
  },
  {
    id: "cashier",
    title: "Cajeros y turnos de caja",
    description: "Activa perfiles de caja, apertura, cierre y cuadre.",
    icon: "calculator",
  },
  {
    id: "imports",
    title: "Importación de catálogos",
    description: "Prepara productos a partir de archivos.",
    icon: "file-up",
  },
  {
    id: "internalChat",
    title: "Chat interno del equipo",
    description: "Habilita conversaciones operativas entre perfiles.",
    icon: "messages",
  },
];

const restaurantCapabilityDefinitions: readonly BusinessCapabilityDefinition[] = [
  {
    id: "inventory",
    title: "Menú, recetas y disponibilidad",
    description: "Organiza platos, bebidas, porciones, recetas e insumos sin mostrar un inventario minorista.",
    icon: "package",
  },
  {
    id: "catalog",
    title: "Menú digital y pedidos online",
    description: "Publica el menú, genera QR y recibe pedidos de mesa, para recoger o a domicilio.",
    icon: "globe",
  },
  {
    id: "suppliers",
    title: "Compras e insumos",
    description: "Controla abastecimiento, costos gastronómicos y proveedores.",
    icon: "truck",
  },
  {
    id: "cashier",
    title: "Exigir apertura de caja",
    description:
      "Pide abrir una jornada antes de registrar cobros directos; las comandas de meseros siguen disponibles.",
    icon: "calculator",
  },
  {
    id: "internalChat",
    title: "Comunicación del equipo",
    description: "Conecta sala, cocina, caja y administración durante el servicio.",
    icon: "messages",
  },
];

export function getBusinessCapabilityDefinitions(typeId: unknown = "retail"): readonly BusinessCapabilityDefinition[] {
  return typeId === "restaurant" ? restaurantCapabilityDefinitions : businessCapabilityDefinitions;
}
