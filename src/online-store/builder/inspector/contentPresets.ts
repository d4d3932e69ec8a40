/*
 * Holds a table of ready-made contents by section type and returns the entries for one type. An
 * entry pairs partial settings with optional overrides per breakpoint; this code only supplies the
 * data, and applying it is left to the caller. Two helpers fill in what the entries would
 * otherwise repeat: one numbers list entries, the other builds form fields. Both are constants
 * that the table calls while the module loads, so they have to stand above it. The two lists at
 * the end pair the ids of form field types and visibilities with the labels to show for them.
 */
import type { PremiumBreakpointOverride } from "../../../store-design/builderSection";
import type { PremiumBreakpoint } from "../../../store-design/designSystem/recipes";
import type { PremiumFormField } from "../../../store-design/sectionSettings/formFields";
import type { PremiumSectionSettings } from "../../../store-design/sectionSettings/sectionSettings";
import type { PremiumSectionType } from "../../../store-design/sectionTypes";

/**
 * Finished contents for a section, inserted with one click. A shop can keep the texts unchanged: they only promise that
 * somebody answers, and confirms before anything is paid.
 */
export interface PremiumSectionContentPreset<Type extends PremiumSectionType = PremiumSectionType> {
  /**
   * Has to be unique across all section types, not just within one, since the tests count the
   * distinct ids of the whole table. The first word needn't be the type: presets of "catalog"
   * start with "grid-" and those of "newsletter" with "form-".
   */
  id: string;
  /**
   * May repeat between types: "Editorial" names both a hero and a catalog preset, so only the id
   * tells them apart.
   */
  label: string;
  /** Tells the owner what the preset is for. */
  description: string;
  /** Settings that aren't listed here stay as the owner has them, such as a picture. */
  settings: Partial<PremiumSectionSettings<Type>>;
  /**
   * Overrides for single screens, kept apart from the settings because they differ by screen. A
   * breakpoint can be left out, and so can the whole field: "featured-premium" gives 3 columns on
   * desktop and 2 on mobile without naming the tablet, "grid-fast" names all three, and
   * "story-product" has no overrides at all.
   */
  responsive?: Partial<Record<PremiumBreakpoint, PremiumBreakpointOverride>>;
}

/**
 * Mapping over the section types ties each key to the settings of that same type, so the compiler
 * checks a hero preset against hero settings and not against those of some other section. The
 * question mark allows a type without presets, which the getter turns into an empty list. Both the
 * table and its lists are readonly because the getter hands out the lists themselves, not copies.
 */
type PresetTable = { readonly [Type in PremiumSectionType]?: readonly PremiumSectionContentPreset<Type>[] };

/** Gives the entries the same ids as the first entries of a new section. */
const numberItems = <Item extends object>(prefix: string, items: readonly Item[]) =>
  items.map((item, place) => ({ id: `${prefix}-${place + 1}`, ...item }));

/**
 * Builds a form field without options or placeholder. `required` is derived from the visibility so
 * that the two can't disagree: the default "required" gives true, while "optional", as for
 * "field-message" in "form-lead", gives false, and "hidden" would too. A question with choices
 * needs its options added to the result, as no argument sets them. The ids are written by hand and
 * have to differ within one form, because entries are edited, moved and removed by id.
 * "field-name" can appear in both forms since each is a preset of its own.
 */
const ask = (
  id: string,
  label: string,
  type: PremiumFormField["type"],
  visibility: PremiumFormField["visibility"] = "required",
): PremiumFormField => ({
  id,
  label,
  type,
  visibility,
  required: visibility === "required",
  options: [],
  placeholder: "",
});

/**
 * The order within a type is the order in which the getter returns the presets, and a test expects
 * "hero-editorial" before "hero-centered". Every setting has to come out of the settings reader as
 * it is written here, so a text that the reader shortens or an option that it replaces makes a
 * test fail. Lists of benefits and questions are numbered from 1: "benefits-commerce" holds
 * "benefit-1" to "benefit-4", so the next free id with that prefix is "benefit-5". An entry that
 * brought its own id would keep it, because its fields are spread after the generated one.
 */
const premiumSectionContentPresets: PresetTable = {
  announcement: [
    {
      id: "announcement-trust",
      label: "Confianza",
      description: "Mensaje corto para reducir friccion antes del pedido.",
      settings: { tone: "dark", text: "Confirmamos disponibilidad y entrega antes de que pagues." },
    },
    {
      id: "announcement-promo",
      label: "Promocion",
      description: "Aviso comercial sin convertirlo en campaña.",
      settings: { tone: "accent", text: "Precios especiales por pocos días. Haz tu pedido antes de que se agoten." },
    },
  ],
  hero: [
    {
      id: "hero-editorial",
      label: "Editorial",
      description: "Portada elegante con imagen y dos llamadas a la accion.",
      settings: {
        title: "Lo que buscas, con la atención que esperas",
        subtitle: "Mira los productos, arma tu pedido y te confirmamos disponibilidad, pago y entrega.",
        primaryCta: "Ver productos",
        secondaryCta: "Hacer pedido",
        layout: "editorial",
        animation: "fade",
      },
      responsive: { mobile: { spacing: "balanced" } },
    },
    {
      id: "hero-centered",
      label: "Centrado",
      description: "Hero limpio para tiendas con poco contenido visual inicial.",
      settings: {
        title: "Compra fácil, directo con la tienda",
        subtitle: "Elige lo que necesitas y envía tu pedido. Te respondemos para acordar el pago y la entrega.",
        primaryCta: "Ver productos",
        secondaryCta: "Hacer pedido",
        layout: "centered",
        animation: "none",
      },
      responsive: { mobile: { spacing: "compact" } },
    },
  ],
  benefits: [
    {
      id: "benefits-commerce",
      label: "Compra segura",
      description: "Beneficios listos para ecommerce local.",
      settings: {
        title: "Comprar aquí es sencillo",
        items: numberItems("benefit", [
          {
            title: "Compra con confianza",
            text: "Hablas directo con la tienda y pagas cuando tu pedido está confirmado.",
          },
          { title: "Disponibilidad confirmada", text: "Revisamos que tengamos todo lo que pediste antes de cobrarte." },
          { title: "Entrega acordada", text: "Definimos contigo el lugar, el día y el valor del envío." },
          {
            title: "Respuesta de verdad",
            text: "Una persona de la tienda resuelve tus dudas antes y después de comprar.",
          },
        ]),
      },
    },
    {
      id: "benefits-service",
      label: "Servicio",
      description: "Diferenciales de soporte, cobertura y confianza.",
      settings: {
        title: "Te acompañamos en cada compra",
        items: numberItems("benefit", [
          {
            title: "Te ayudamos a elegir",
            text: "Cuéntanos qué necesitas y te recomendamos la opción que mejor te sirve.",
          },
          {
            title: "Cobertura clara",
            text: "Antes de pagar sabes si llegamos a tu dirección y cuánto cuesta el envío.",
          },
          {
            title: "Respondemos por lo que vendemos",
            text: "Si algo no salió bien, escríbenos y buscamos la solución contigo.",
          },
        ]),
      },
    },
  ],
  categories: [
    {
      id: "categories-clean",
      label: "Colecciones",
      description: "Entrada visual ordenada para clientes que exploran.",
      settings: {
        title: "Explora por categoría",
        text: "Entra a la que te interesa y encuentra más rápido lo que buscas.",
      },
      responsive: { mobile: { columns: 2, spacing: "compact" } },
    },
  ],
  featuredProducts: [
    {
      id: "featured-premium",
      label: "Destacados",
      description: "Productos curados para abrir la compra.",
      settings: { title: "Recomendados de la tienda", source: "featured", limit: 6, cardStyle: "elevated" },
      responsive: { desktop: { columns: 3 }, mobile: { columns: 2, spacing: "compact" } },
    },
  ],
  catalog: [
    {
      id: "grid-fast",
      label: "Grid rapido",
      description: "Catalogo balanceado para movil y escritorio.",
      settings: { title: "Todos los productos", source: "all", limit: 12, cardStyle: "soft" },
      responsive: { desktop: { columns: 3 }, tablet: { columns: 2 }, mobile: { columns: 2, spacing: "compact" } },
    },
    {
      id: "grid-editorial",
      label: "Editorial",
      description: "Tarjetas con mas aire para productos visuales.",
      settings: { title: "Nuestra selección", source: "all", limit: 9, cardStyle: "elevated" },
      responsive: { desktop: { columns: 3 }, mobile: { columns: 1, spacing: "balanced" } },
    },
  ],
  textImage: [
    {
      id: "story-brand",
      label: "Historia",
      description: "Cuenta origen, proceso o diferencial de marca.",
      settings: {
        title: "Nuestra historia",
        text: "Somos un negocio atendido por su propia gente. Escogemos cada producto con cuidado, hablamos claro de los precios y respondemos por lo que vendemos. Así nos conocen nuestros clientes, y así queremos que nos conozcas tú.",
        layout: "imageRight",
        animation: "fade",
      },
      responsive: { mobile: { spacing: "balanced" } },
    },
    {
      id: "story-product",
      label: "Producto",
      description: "Enfoca la seccion en calidad, materiales o uso.",
      settings: {
        title: "Calidad que se nota al usarlo",
        text: "Revisamos cada producto antes de entregarlo. Si tienes dudas sobre materiales, medidas o cuidados, pregúntanos: te ayudamos a elegir el que mejor te sirve.",
        layout: "imageLeft",
        animation: "slide",
      },
    },
  ],
  gallery: [
    {
      id: "gallery-brand",
      label: "Marca",
      description: "Galeria visual para ambiente, producto o proceso.",
      settings: {
        title: "Así es nuestra tienda",
        text: "Conoce de cerca lo que hacemos y lo que vas a encontrar aquí.",
        layout: "stacked",
        animation: "fade",
      },
    },
  ],
  faq: [
    {
      id: "faq-shopping",
      label: "Compra",
      description: "Preguntas de disponibilidad, pago y entrega.",
      settings: {
        title: "Antes de comprar",
        questions: numberItems("faq", [
          {
            question: "¿Cómo sé si un producto está disponible?",
            answer:
              "Envía tu pedido y te confirmamos antes de que pagues. Si algo se agotó, te avisamos y decides si lo cambias.",
          },
          {
            question: "¿Cómo puedo pagar?",
            answer:
              "Al confirmar tu pedido te contamos los medios de pago disponibles y eliges el que más te convenga.",
          },
          {
            question: "¿Cuánto tarda la entrega?",
            answer: "Depende de tu dirección. Antes de despachar acordamos contigo el día y el valor del envío.",
          },
        ]),
      },
    },
    {
      id: "faq-policies",
      label: "Politicas",
      description: "Preguntas de cambios, garantia y atencion.",
      settings: {
        title: "Cambios y garantías",
        questions: numberItems("faq", [
          {
            question: "¿Puedo cambiar un producto?",
            answer:
              "Escríbenos apenas lo recibas y consérvalo sin uso y con su empaque. Te contamos si aplica el cambio y cómo hacerlo.",
          },
          {
            question: "¿Qué hago si mi producto llegó con un defecto?",
            answer:
              "Envíanos una foto y los datos de tu pedido. Revisamos tu caso y te respondemos con los pasos de la garantía.",
          },
        ]),
      },
    },
  ],
  contact: [
    {
      id: "contact-direct",
      label: "Directo",
      description: "Contacto claro para cerrar conversaciones.",
      settings: {
        title: "Hablemos de tu pedido",
        text: "Escríbenos y cuéntanos qué necesitas. Te responde una persona de la tienda.",
      },
    },
  ],
  policies: [
    {
      id: "policies-clear",
      label: "Claras",
      description: "Condiciones comerciales legibles.",
      settings: {
        title: "Cuentas claras",
        text: "Aquí encuentras cómo manejamos las entregas, los cambios y los pagos. Si algo no te queda claro, pregúntanos antes de comprar.",
      },
    },
  ],
  newsletter: [
    {
      id: "form-lead",
      label: "Contacto",
      description: "Formulario corto para clientes interesados.",
      settings: {
        title: "¿Te ayudamos con tu compra?",
        text: "Déjanos tus datos y te escribimos.",
        buttonLabel: "Enviar datos",
        formFields: [
          ask("field-name", "Nombre", "text"),
          ask("field-phone", "Telefono", "phone"),
          ask("field-message", "Mensaje", "message", "optional"),
        ],
      },
    },
    {
      id: "form-quote",
      label: "Cotizacion",
      description: "Formulario para pedir asesoria o cotizacion.",
      settings: {
        title: "Pide tu cotización",
        text: "Cuéntanos qué necesitas y te respondemos con precio, disponibilidad y tiempo de entrega.",
        buttonLabel: "Solicitar",
        formFields: [
          ask("field-name", "Nombre completo", "text"),
          ask("field-phone", "Telefono", "phone"),
          ask("field-need", "Que necesitas?", "message"),
        ],
      },
    },
  ],
};

/** Returns an empty list for a section whose contents only its owner can know. */
export function getPremiumSectionContentPresets(type: string): readonly PremiumSectionContentPreset[] {
  // The own-property check is needed because `type` can be any string: "constructor" would
  // otherwise reach a function inherited from the object prototype. It also backs the cast, since
  // the table's own keys are section types. "footer" has no key and takes the last branch, while
  // `??` covers a key that is present but undefined, which the optional keys allow. The list
  // returned is the table's own and is shared by all callers, so changing it in place would change
  // the preset for everybody until the module is loaded again.
  return Object.hasOwn(premiumSectionContentPresets, type)
    ? (premiumSectionContentPresets[type as PremiumSectionType] ?? [])
    : [];
}

/** The types of question that a form can have. */
export const premiumFormFieldTypes = [
  { id: "text", label: "Texto" },
  { id: "phone", label: "Telefono" },
  { id: "email", label: "Email" },
  { id: "single", label: "Unica" },
  { id: "multiple", label: "Multiple" },
  { id: "message", label: "Mensaje" },
] as const;

/**
 * The ids are the values that a field's `visibility` takes in the presets, apart from "hidden",
 * which no preset uses. `as const` keeps them as literal types instead of widening them to string,
 * and makes the list readonly.
 */
export const premiumFormFieldVisibilityOptions = [
  { id: "required", label: "Obligatorio" },
  { id: "optional", label: "Opcional" },
  { id: "hidden", label: "Oculto" },
] as const;
