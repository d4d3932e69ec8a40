/** Fixed texts of the designer. Unlike its analyses, none of them is computed. */
export const premiumCompetitiveBenchmarks = [
  {
    id: "shopify_sections",
    label: "Secciones y bloques",
    source: "Shopify",
    summary: "El usuario construye por bloques reordenables, con preview y publicacion explicita.",
    quorviFocus: "Mantener bloques conectados al inventario real y acciones rapidas por objetivo.",
  },
  {
    id: "webflow_system",
    label: "Sistema visual",
    source: "Webflow",
    summary: "El editor separa canvas, capas, estilos, componentes y responsive con precision.",
    quorviFocus: "Hacer que tokens, capas y overrides sean comprensibles para una tienda pequena.",
  },
  {
    id: "wix_studio_inspector",
    label: "Inspector y breakpoints",
    source: "Wix Studio",
    summary: "El inspector concentra propiedades visuales y breakpoints editables.",
    quorviFocus: "Mostrar lo heredado y lo sobrescrito sin convertir el editor en una herramienta tecnica.",
  },
  {
    id: "odoo_blocks",
    label: "Bloques listos",
    source: "Odoo",
    summary: "Los bloques resuelven patrones comunes: portada, productos, contacto, confianza y contenido.",
    quorviFocus: "Ofrecer packs por objetivo comercial, no solo bloques sueltos.",
  },
] as const;

/**
 * Pairs a complaint with the designer's answer to it. The entries have the keys pain and
 * quorviAnswer where the benchmarks have source, summary and quorviFocus, so a view can't show
 * both lists without telling them apart. The const assertion makes the list readonly and gives
 * each text its own literal type; a union of the ids can be derived from it, and it changes as
 * soon as an entry is added or renamed.
 */
export const premiumUserDemands = [
  {
    id: "responsive_is_hard",
    label: "Responsive sin pelear",
    pain: "Los usuarios suelen sufrir cuando el movil queda deformado o requiere demasiados ajustes manuales.",
    quorviAnswer: "Checklist por dispositivo, quick wins moviles y presets que ya nacen mobile-first.",
  },
  {
    id: "too_many_hidden_options",
    label: "Opciones menos escondidas",
    pain: "Los editores potentes abruman cuando acciones frecuentes quedan escondidas.",
    quorviAnswer: "Acciones visibles para imagen, formulario, confianza, SEO y calidad antes de publicar.",
  },
  {
    id: "slow_heavy_sites",
    label: "Velocidad visible",
    pain: "Imagenes pesadas, demasiadas secciones o grids enormes hacen que la pagina se sienta vieja.",
    quorviAnswer:
      "Presupuesto de secciones, limite de productos por bloque y paginas que se publican listas para abrir.",
  },
  {
    id: "unclear_seo",
    label: "SEO entendible",
    pain: "Muchos usuarios no saben que falta hasta que comparten o publican la pagina.",
    quorviAnswer: "Gates y copy claro: titulo, descripcion, rutas, noindex y vista previa antes de publicar.",
  },
  {
    id: "weak_trust_content",
    label: "Confianza y politicas",
    pain: "Tiendas pequenas publican rapido, pero sin FAQ, politicas, contacto ni prueba social.",
    quorviAnswer: "Recomendaciones comerciales que agregan confianza sin campañas ni integraciones externas.",
  },
] as const;

/**
 * Phases stand in the order of the plan: one done, one current, then three that come next. The
 * status is written by hand and no code here moves it, so advancing the plan means editing two
 * entries, or two phases would be current at once. The spread arrays merely split long lists over
 * lines; the result is flat. The first phase, for instance, has 3 + 3 = 6 items, and a reader
 * never meets a nested list.
 */
export const premiumBuilderRoadmapPhases = [
  {
    id: "phase_foundation",
    label: "Base profesional",
    status: "done",
    items: [
      ...["Canvas full-screen", "Capas", "Bandeja de bloques"],
      ...["Inspector", "Historial local", "Preview responsive"],
    ],
  },
  {
    id: "phase_guided_studio",
    label: "Estudio guiado",
    status: "current",
    items: [
      ...["Benchmark competitivo", "Pilares de madurez"],
      ...["Quick wins seguros", "Dolores de usuario traducidos a acciones"],
    ],
  },
  {
    id: "phase_media_depth",
    label: "Media avanzada",
    status: "next",
    items: [
      ...["Biblioteca visual", "Recorte real"],
      ...["Focal point por breakpoint", "Alt text obligatorio al publicar"],
    ],
  },
  {
    id: "phase_conversion",
    label: "Conversion y confianza",
    status: "next",
    items: ["Formularios mas potentes", "Prueba social", "FAQs por producto", "Comparadores simples"],
  },
  {
    id: "phase_performance",
    label: "Rendimiento premium",
    status: "next",
    items: ["Presupuesto visual", "Preload inteligente", "Revision de imagenes", "Animaciones ligeras"],
  },
] as const;

/**
 * Describes a recipe as plain data for display: nothing in it can be run. The list below is
 * annotated with this type instead of a const assertion, so its ids are ordinary strings and a
 * mistyped one is not caught by the compiler.
 */
interface SafeRecipe {
  /**
   * Has to be unique within the list, which the type can't enforce. The five present ids differ.
   */
  id: string;
  title: string;
  /**
   * Free text, compared letter by letter if anyone groups by it: "SEO" and "SEO tecnico" would
   * form two groups.
   */
  category: string;
  /**
   * Names the place in words for the reader, such as "Panel SEO". It is not a panel id like those
   * in the assistant's suggestions, so it can't be used to open anything.
   */
  target: string;
  /**
   * Says what the owner gains and which limits hold, in the language of the interface. Change it
   * together with the recipe, since both speak of the same controls.
   */
  description: string;
  /**
   * Both fields and source are optional because recipes start from different things: three list
   * the controls they use, as the SEO one does with title, description and noindex, and two name
   * the source of their data, as the product grid does. None has both at present, so a reader must
   * cope with either being absent. Readonly covers the object, and the readonly array covers the
   * names inside it.
   */
  recipe: Readonly<{ type: string; fields?: readonly string[]; source?: string; output: string }>;
}

/** What the application offers as a safe alternative to pasted code. */
export const premiumSafeCodeRecipes: readonly SafeRecipe[] = [
  {
    id: "seo-managed-meta",
    title: "SEO administrado por Quorvi",
    category: "SEO",
    target: "Panel SEO",
    description:
      "Define titulo, descripcion y noindex desde controles seguros. Quorvi genera metadata, canonical y Open Graph sin HTML manual.",
    recipe: {
      type: "seo",
      fields: ["title", "description", "noindex"],
      output: "metadata segura del prerender premium",
    },
  },
  {
    id: "catalog-connected-grid",
    title: "Grid conectado a inventario",
    category: "Productos",
    target: "Bloque productos",
    description:
      "Muestra productos desde inventario/catalogo sin duplicar productos completos en la configuracion publica.",
    recipe: { type: "product_grid", source: "inventario Quorvi", output: "cards publicas sanitizadas" },
  },
  {
    id: "safe-whatsapp-contact",
    title: "Contacto rapido seguro",
    category: "Conversion",
    target: "Bloque contacto",
    description: "Usa el helper interno de enlaces para abrir WhatsApp o contacto sin URLs externas inseguras.",
    recipe: {
      type: "contact",
      fields: ["phone", "message", "internalDeeplink"],
      output: "accion de contacto sanitizada",
    },
  },
  {
    id: "theme-token-button",
    title: "Boton desde tokens visuales",
    category: "Diseno",
    target: "Tema global",
    description: "Cambia color, radio y peso visual desde tokens del builder; no se permite CSS global libre.",
    recipe: {
      type: "theme_token",
      fields: ["primary", "radius", "buttonStyle"],
      output: "clases internas controladas",
    },
  },
  {
    id: "jsonld-managed-products",
    title: "JSON-LD administrado",
    category: "SEO tecnico",
    target: "Publicacion",
    description: "Al publicar, Quorvi describe tu tienda para los buscadores. No usa codigo pegado por nadie.",
    recipe: { type: "structured_data", source: "snapshot publico premium", output: "JSON-LD controlado" },
  },
];
