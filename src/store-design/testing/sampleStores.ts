/*
 * Holds fixed demo content in Spanish: one object that maps each storefront style to a complete
 * shop, with its texts, colours, font choice and layout options. Nothing is computed, so a reader
 * picks a style, indexes `sampleStores` with it and gets all the parts of that shop at once. The
 * imports are types only and leave nothing behind at run time. Everyone who imports the object
 * shares the same instance, and its fields aren't read-only, so code that wants to vary a shop has
 * to copy it first, including the nested objects and lists.
 */
import type { PremiumPalette, PremiumStorefrontStyle, PremiumTypographyId } from "../builderTheme";

/** The contents of seven sample shops, one for each style of an online store. */
export interface SampleStore {
  /**
   * Free text that can contain spaces and accents, as in "Droguería San Rafael". The name isn't
   * the key of the shop: the record is keyed by style, so a name can change without affecting any
   * lookup by style.
   */
  name: string;
  /**
   * A short phrase without a final full stop in all seven shops, unlike the longer texts of the
   * story. It is required, so a new shop doesn't compile without one.
   */
  slogan: string;
  /** The name of a picture in `backend/samples/photos/scenes`. */
  photo: string;
  /**
   * Takes its type from the builder, so an id that the builder's type doesn't allow fails to
   * compile here. Two shops may share an id: "immersive-commerce" and "studio-scheduling" both use
   * "editorial" and differ in their palettes and shapes.
   */
  typography: PremiumTypographyId;
  /**
   * All five colours are written as "#" and six lowercase hex digits. The background is white or
   * nearly white in each shop and the text is dark, so a new palette with a dark background needs
   * a light text colour as well. In five shops `text` repeats `secondary`, for example "#14261b"
   * in "modern-commerce". The two are separate values, so changing one there doesn't change the
   * other.
   */
  palette: PremiumPalette;
  /**
   * Apart from `radius`, these options are plain strings, so the compiler accepts a misspelt one,
   * and a new value has to be compared by hand with what the builder knows. The radius runs from 0
   * in "fashion-commerce" to 28 in "studio-scheduling". The width and the detail mode go together
   * in these samples: "contained" comes with "modal", while "wide" and "full" come with "page".
   */
  look: { radius: number; buttonStyle: string; cardStyle: string; sectionWidth: string; productDetailMode: string };
  /**
   * One line of finished text. Amounts, hours and dates in it are literal, such as "$ 30.000", so
   * they don't follow a store's currency settings or the calendar. Some facts return in other
   * texts of the same shop: the limit of 2 p. m. in "structured-commerce" is also in its first
   * benefit, and both must change together.
   */
  announcement: string;
  /**
   * Both buttons are labels only and carry no address or action, so whatever shows the cover
   * decides what they do. Neither is optional, so each shop has a second button. `layout` is an
   * unchecked string like the options in `look`, and is chosen apart from the style: "split"
   * serves both "standard" and "structured-commerce".
   */
  cover: { title: string; subtitle: string; primaryCta: string; secondaryCta: string; layout: string };
  /**
   * The text is a single string of two or three sentences, without line breaks or markup. It can
   * share facts with the benefits: the twelve cakes a day of "fashion-commerce" are in its story
   * and again in "Doce al día", so a new number belongs in both.
   */
  story: { title: string; text: string };
  /**
   * Each entry is a pair whose order carries the meaning: the title first, then the text. Both are
   * strings, so swapping them still compiles. The length of the list is free, and the samples use
   * that: "fashion-commerce" and "studio-scheduling" have two entries, "structured-commerce" has
   * four and the others three. A layout tried with these shops therefore meets even and odd
   * counts.
   */
  benefits: [title: string, text: string][];
  /**
   * Pairs like those of the benefits, with the question first. "standard" has three and the other
   * shops two. Answers have to agree with the benefits: "standard" promises deliveries until 9 at
   * night in both lists, so a change of hours touches two entries.
   */
  questions: [question: string, answer: string][];
  /**
   * Has one button where the cover has two, and again only its label. The offer is something
   * beside the ordinary products, such as a quotation for offices or a tasting, and it is required
   * in every shop.
   */
  offer: { title: string; text: string; button: string };
}

/**
 * The `Record` type demands an entry for every style: once the builder's type gains a style, this
 * object stops compiling until a shop is added, and a key that isn't a style is refused. Keys with
 * a hyphen need quotes, which is why only `standard` has none. A lookup with a valid style
 * therefore never yields undefined. Start a new shop from a complete existing one, since no field
 * has a default.
 */
export const sampleStores: Record<PremiumStorefrontStyle, SampleStore> = {
  standard: {
    name: "La Esquina",
    slogan: "Su tienda de siempre, ahora también en línea",
    photo: "esquina",
    typography: "humanist",
    palette: { primary: "#0f766e", secondary: "#134e4a", accent: "#d97706", background: "#ffffff", text: "#1f2937" },
    look: {
      radius: 16,
      buttonStyle: "rounded",
      cardStyle: "soft",
      sectionWidth: "contained",
      productDetailMode: "modal",
    },
    announcement: "Domicilio gratis en el barrio desde $ 30.000",
    cover: {
      title: "El mercado de la semana, a la vuelta de su casa",
      subtitle: "Frutas y verduras de hoy, pan recién hecho y todo lo de la despensa. Pida en línea y recójalo listo.",
      primaryCta: "Hacer mercado",
      secondaryCta: "Escribirnos",
      layout: "split",
    },
    story: {
      title: "Treinta años en la misma esquina",
      text: "Doña Marta abrió la tienda en 1996. Hoy la atienden sus hijos, y la libreta de fiados sigue detrás del mostrador. Traemos las verduras de Corabastos cada madrugada.",
    },
    benefits: [
      ["Fresco cada mañana", "Frutas, verduras y pan del mismo día."],
      ["A su puerta en 40 minutos", "Llevamos su pedido hasta las 9 de la noche."],
      ["Lo que no le guste, vuelve", "Cambiamos el producto o devolvemos el dinero."],
    ],
    questions: [
      ["¿Hasta qué hora llevan pedidos?", "Todos los días de 7 de la mañana a 9 de la noche."],
      ["¿Cómo puedo pagar?", "En efectivo, con transferencia o con tarjeta cuando reciba el pedido."],
      ["¿Y si falta un producto?", "Le escribimos antes de cambiarlo por otro."],
    ],
    offer: {
      title: "Mercado para su oficina",
      text: "Café, frutas y pasabocas cada lunes, con factura y a fin de mes.",
      button: "Pedir una cotización",
    },
  },
  "modern-commerce": {
    name: "Mercado Andino",
    slogan: "Del campo a su cocina en un día",
    photo: "mercado",
    typography: "modern",
    palette: { primary: "#15803d", secondary: "#14261b", accent: "#ca8a04", background: "#ffffff", text: "#14261b" },
    look: { radius: 12, buttonStyle: "solid", cardStyle: "elevated", sectionWidth: "wide", productDetailMode: "page" },
    announcement: "Hoy: 20 % menos en todas las frutas",
    cover: {
      title: "Cosechado ayer, en su mesa hoy",
      subtitle: "Trabajamos con 38 familias de Boyacá y Cundinamarca, sin intermediarios.",
      primaryCta: "Ver la cosecha",
      secondaryCta: "Cómo funciona",
      layout: "editorial",
    },
    story: {
      title: "Sabemos quién sembró cada papa",
      text: "Cada canasta lleva el nombre de la finca. Así el campesino recibe lo justo y usted sabe qué come.",
    },
    benefits: [
      ["Precio de finca", "Pagamos al productor el mismo día."],
      ["Entrega en frío", "Sus verduras viajan a 8 grados."],
      ["Sin plástico", "Devuelva la canasta con el siguiente pedido."],
    ],
    questions: [
      ["¿A qué barrios llegan?", "A toda Bogotá, Chía y Cajicá."],
      ["¿Puedo programar la entrega?", "Sí: elija el día y una franja de dos horas."],
    ],
    offer: {
      title: "La canasta de la semana",
      text: "Doce kilos de lo que está en cosecha, elegidos por nosotros.",
      button: "Quiero mi canasta",
    },
  },
  "fashion-commerce": {
    name: "Dulce Nata",
    slogan: "Repostería de autor",
    photo: "panaderia",
    typography: "display",
    palette: { primary: "#7c2d3a", secondary: "#2b1a1d", accent: "#b45309", background: "#fffaf7", text: "#2b1a1d" },
    look: { radius: 0, buttonStyle: "outline", cardStyle: "minimal", sectionWidth: "wide", productDetailMode: "page" },
    announcement: "Tortas de fin de año: pedidos hasta el 28 de diciembre",
    cover: {
      title: "Colección de diciembre",
      subtitle: "Mantequilla de verdad, vainilla de Chocó y tiempo.",
      primaryCta: "Ver la colección",
      secondaryCta: "Encargar una torta",
      layout: "centered",
    },
    story: {
      title: "Hecho a mano, en tandas pequeñas",
      text: "Horneamos doce tortas al día. Cuando se acaban, cerramos el horno hasta mañana.",
    },
    benefits: [
      ["Doce al día", "Cada torta sale del horno el día de la entrega."],
      ["Su mensaje", "Lo escribimos a mano sobre la torta."],
    ],
    questions: [
      ["¿Con cuánta anticipación encargo?", "Dos días para una torta, una semana para una boda."],
      ["¿Hacen tortas sin gluten?", "Sí, en un horno aparte."],
    ],
    offer: {
      title: "Bodas y quinceaños",
      text: "Pruebe cuatro sabores con nosotros antes de decidir.",
      button: "Reservar una degustación",
    },
  },
  "immersive-commerce": {
    name: "Café Nevado",
    slogan: "Tostado a 2.600 metros",
    photo: "cafe",
    typography: "editorial",
    palette: { primary: "#b45309", secondary: "#1c1410", accent: "#eab308", background: "#faf6f1", text: "#1c1410" },
    look: { radius: 8, buttonStyle: "pill", cardStyle: "editorial", sectionWidth: "full", productDetailMode: "page" },
    announcement: "Nuevo lote: Planadas, Tolima, 88 puntos",
    cover: {
      title: "Una montaña en cada taza",
      subtitle: "Café de una sola finca, tostado los martes y enviado los miércoles.",
      primaryCta: "Elegir mi café",
      secondaryCta: "Visitar la tostadora",
      layout: "editorial",
    },
    story: {
      title: "De la finca Las Nubes",
      text: "Don Hernán recoge solo los granos rojos y los seca durante 21 días. Nosotros los tostamos despacio, para que se note.",
    },
    benefits: [
      ["Recién tostado", "Nunca más de siete días entre el tostador y su casa."],
      ["Molido para usted", "Para prensa, filtro, greca o máquina."],
      ["Suscripción libre", "Pause o cambie cuando quiera."],
    ],
    questions: [
      ["¿Qué molienda pido?", "Cuéntenos cómo lo prepara y la elegimos por usted."],
      ["¿Envían a todo el país?", "Sí, en dos a cuatro días hábiles."],
    ],
    offer: {
      title: "Cata de los sábados",
      text: "Cinco cafés, un tostador y mucha conversación.",
      button: "Apartar un puesto",
    },
  },
  "structured-commerce": {
    name: "Surtihogar",
    slogan: "4.000 referencias para la casa y el taller",
    photo: "hogar",
    typography: "geometric",
    palette: { primary: "#1d4ed8", secondary: "#0f172a", accent: "#ea580c", background: "#f8fafc", text: "#0f172a" },
    look: { radius: 6, buttonStyle: "solid", cardStyle: "elevated", sectionWidth: "wide", productDetailMode: "page" },
    announcement: "Compre antes de las 2 p. m. y reciba hoy",
    cover: {
      title: "Todo para reparar, limpiar y alumbrar",
      subtitle: "Precio por unidad y por caja, con existencias reales.",
      primaryCta: "Buscar un producto",
      secondaryCta: "Precios por mayor",
      layout: "split",
    },
    story: {
      title: "Existencias que sí existen",
      text: "Lo que ve en línea está en la bodega de la calle 13. Si no queda, no se puede pedir.",
    },
    benefits: [
      ["Entrega hoy", "En Bogotá, comprando antes de las 2 p. m."],
      ["Precio por caja", "Desde 12 unidades baja solo."],
      ["Factura electrónica", "Llega a su correo con el pedido."],
      ["Asesoría", "Un técnico responde por WhatsApp."],
    ],
    questions: [
      ["¿Tienen garantía?", "Un año en bombillos y herramientas."],
      ["¿Puedo recoger?", "En la bodega, una hora después de pedir."],
    ],
    offer: {
      title: "Cuenta para empresas",
      text: "Crédito a 30 días y un asesor con nombre propio.",
      button: "Abrir una cuenta",
    },
  },
  "institutional-commerce": {
    name: "Droguería San Rafael",
    slogan: "Salud con nombre y apellido desde 1978",
    photo: "drogueria",
    typography: "classic",
    palette: { primary: "#b91c1c", secondary: "#1f2937", accent: "#0369a1", background: "#ffffff", text: "#1f2937" },
    look: {
      radius: 4,
      buttonStyle: "solid",
      cardStyle: "soft",
      sectionWidth: "contained",
      productDetailMode: "modal",
    },
    announcement: "Abierto las 24 horas, también festivos",
    cover: {
      title: "Un químico farmacéutico siempre al otro lado",
      subtitle: "Pregunte antes de comprar: respondemos en menos de diez minutos.",
      primaryCta: "Ver productos",
      secondaryCta: "Preguntar a un experto",
      layout: "institutional",
    },
    story: {
      title: "Tres generaciones de farmacéuticos",
      text: "Revisamos cada fórmula y le avisamos si dos medicamentos no se llevan bien.",
    },
    benefits: [
      ["Registro INVIMA", "Todo lo que vendemos lo tiene."],
      ["Cadena de frío", "Medida y registrada hasta su puerta."],
      ["Confidencial", "Su pedido llega en una bolsa sin marcas."],
    ],
    questions: [
      ["¿Necesito fórmula médica?", "Solo para los productos que lo indican; súbala al hacer el pedido."],
      ["¿Toman la presión?", "Sí, sin costo, en el local."],
    ],
    offer: {
      title: "Convenios con empresas",
      text: "Botiquines, vacunación y jornadas de salud en su sede.",
      button: "Solicitar un convenio",
    },
  },
  "studio-scheduling": {
    name: "Estudio Brisa",
    slogan: "Piel tranquila",
    photo: "belleza",
    typography: "editorial",
    palette: { primary: "#9d4461", secondary: "#17131a", accent: "#c2703d", background: "#fffafb", text: "#2a1f26" },
    look: {
      radius: 28,
      buttonStyle: "pill",
      cardStyle: "soft",
      sectionWidth: "contained",
      productDetailMode: "modal",
    },
    announcement: "Agenda de enero abierta",
    cover: {
      title: "Una hora solo para usted",
      subtitle: "Tratamientos faciales y productos que hacemos aquí mismo, con plantas de la sabana.",
      primaryCta: "Ver tratamientos",
      secondaryCta: "Reservar una cita",
      layout: "centered",
    },
    story: {
      title: "Menos pasos, mejor piel",
      text: "Empezamos por mirar con calma. Después le proponemos tres productos, no diez.",
    },
    benefits: [
      ["Primera cita sin costo", "Veinte minutos para conocer su piel."],
      ["Hecho en el estudio", "Lotes pequeños, sin perfume añadido."],
    ],
    questions: [
      ["¿Puedo cambiar mi cita?", "Hasta tres horas antes, por WhatsApp."],
      ["¿Los productos sirven en el embarazo?", "Casi todos; cuéntenos y los revisamos juntas."],
    ],
    offer: {
      title: "Regale una hora",
      text: "Un bono en papel de semillas, para quien siempre cuida a otros.",
      button: "Regalar un bono",
    },
  },
};
