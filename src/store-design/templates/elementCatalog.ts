/*
 * Holds the choices for adding a section: one entry for each type on offer, with a Spanish label
 * and a short explanation. It is constant data without functions, so the array's order is the only
 * logic it carries. Importers get the same array, and moving an entry moves the choice in the
 * list.
 */
import type { PremiumSectionType } from "../sectionTypes";

/**
 * Only the array is readonly, not the fields of an entry, so code that assigned to a field would
 * change the text for every importer.
 */
export interface PremiumElementCatalogEntry {
  /**
   * A misspelt type fails to compile. A type that is left out or listed twice doesn't, so a new
   * type needs its entry added here by hand.
   */
  type: PremiumSectionType;
  label: string;
  description: string;
}

/** The types of section that can be added from the designer's list, in this order. */
export const premiumElementCatalog: readonly PremiumElementCatalogEntry[] = [
  {
    type: "layout",
    label: "Contenedor Flex / Grid",
    description: "Lienzo anidado con contenedores y elementos reordenables.",
  },
  { type: "text", label: "Texto", description: "Titulo y parrafo independientes." },
  { type: "image", label: "Imagen", description: "Imagen con recorte, encuadre y mascara." },
  { type: "button", label: "Boton", description: "Llamada a la accion con destino seguro." },
  { type: "link", label: "Enlace", description: "Enlace editorial independiente." },
  { type: "divider", label: "Separador", description: "Linea visual para ordenar contenido." },
  { type: "spacer", label: "Espacio", description: "Control vertical entre contenidos." },
  { type: "hero", label: "Hero", description: "Portada principal con botones e imagen." },
  { type: "benefits", label: "Beneficios", description: "Iconos de confianza y propuesta de valor." },
  { type: "categories", label: "Categorias", description: "Entrada visual por colecciones." },
  { type: "featuredProducts", label: "Destacados", description: "Productos elegidos para vender primero." },
  { type: "catalog", label: "Productos", description: "Grid principal conectado al inventario." },
  { type: "gallery", label: "Galeria", description: "Imagenes de marca y producto." },
  { type: "textImage", label: "Texto + imagen", description: "Historia, confianza o diferencial." },
  { type: "testimonials", label: "Testimonios", description: "Prueba social curada." },
  { type: "faq", label: "FAQ", description: "Preguntas frecuentes." },
  { type: "contact", label: "Contacto", description: "WhatsApp, cobertura y horarios." },
  { type: "policies", label: "Politicas", description: "Envios, pagos y devoluciones." },
  { type: "newsletter", label: "Formulario", description: "Captura de contacto segura." },
  { type: "footer", label: "Footer", description: "Pie de pagina con enlaces." },
];
