/*
 * Describes, as data, the forms for section types that need no editor of their own.
 * `SectionEditor` looks a form up by type and `SectionFields` draws its rows in the order given,
 * so a setting becomes editable by adding a row, with no new markup. Rows and whole forms that
 * several types have in common are built first and reused below, so a change to one of them
 * reaches each form that contains it.
 */
import type { PremiumSectionSettings } from "../../../../store-design/sectionSettings/sectionSettings";
import type { PremiumSectionType } from "../../../../store-design/sectionTypes";
import { premiumAnimationOptions } from "../../controls/lookOptions";
import { choicesOf } from "../InspectorParts";
import { LINK_PLACES } from "./LinkPlaces";
import type { SectionForm, SettingRow } from "./settingRows";

/** The types of section that have an editor of their own beside or instead of a form. */
type OwnEditorType = "layout" | "featuredProducts" | "catalog" | "benefits" | "faq" | "newsletter";

/**
 * Goes with the `default` branch in `SectionEditor`: a type listed above needs its own `case`
 * there, and a type taken off the list needs a form here.
 */
type PlainSectionType = Exclude<PremiumSectionType, OwnEditorType>;

/**
 * Makes the compiler ask for a form for each plain type and refuse a row whose `setting` that type
 * doesn't have. `& string` drops keys that aren't text, since the names in rows are strings.
 */
type SectionForms = {
  readonly [Type in PlainSectionType]: SectionForm<keyof PremiumSectionSettings<Type> & string>;
};

const ALIGNMENTS = choicesOf({ left: "Izquierda", center: "Centro", right: "Derecha" });
/**
 * Kept as a plain object, not yet passed through `choicesOf`, because the image form adds a fourth
 * width, "full", to these three.
 */
const TEXT_WIDTHS = { narrow: "Estrecho", contained: "Normal", wide: "Amplio" };

/**
 * `as const` keeps the setting as "title" and the control as "text"; widened to `string`, they
 * would no longer match `SettingRow`. The text form copies this row to add a placeholder, which
 * leaves the shared one unchanged.
 */
const title = { setting: "title", label: "Titulo", control: "text" } as const;
/**
 * The text form raises the height from 3 to 7 by placing its own `rows` after the spread; placed
 * before it, the 3 would win.
 */
const text = { setting: "text", label: "Texto", control: "area", rows: 3 } as const;
const altText = {
  setting: "altText",
  label: "Texto alternativo",
  control: "text",
  placeholder: "Descripcion breve de la imagen",
} as const;

/**
 * The name is handed on to `ChoiceField`. The image form gives none, so its `name` is `undefined`.
 */
const animation = (name?: string) =>
  ({ setting: "animation", label: "Animacion", control: "choice", name, options: premiumAnimationOptions }) as const;

/** A cover's second button always leads to the store's chat. */
export const SECONDARY_BUTTON_NOTE =
  "El botón secundario abre tu WhatsApp. Sin un número en «Contactos por WhatsApp», los compradores no lo ven.";

/**
 * Contact, policies, testimonials and categories share this one object, so a row added here
 * appears in all four and must name a setting that all four have.
 */
const heading: SectionForm<"title" | "text"> = { rows: [title, text] };

/**
 * Serves both `textImage` and `gallery`, which differ just in the label of the picture. The
 * picture and framing rows name no setting, because their controls receive the image settings as a
 * group.
 */
const pictureAndText = (pictureLabel: string): SectionForm<"title" | "text" | "altText" | "animation" | "layout"> => ({
  rows: [
    title,
    text,
    { control: "picture", label: pictureLabel },
    { control: "framing" },
    altText,
    animation("media-animation"),
    {
      setting: "layout",
      label: "Distribucion",
      control: "choice",
      name: "media-layout",
      options: choicesOf({ imageRight: "Imagen der.", imageLeft: "Imagen izq.", stacked: "Apilado" }),
    },
  ],
});

/**
 * Used for both `button` and `link`, so a new row must name a setting that both have. `list`
 * refers to the suggestions by id, and an element with that id has to be in the page for them to
 * appear.
 */
const link: SectionForm<"label" | "href" | "variant" | "size" | "alignment" | "newTab"> = {
  name: "action-element",
  rows: [
    { setting: "label", label: "Texto", control: "text" },
    {
      setting: "href",
      label: "Destino seguro",
      control: "text",
      placeholder: "https://... o #seccion",
      list: LINK_PLACES,
    },
    {
      setting: "variant",
      label: "Estilo",
      control: "choice",
      options: choicesOf({ primary: "Principal", secondary: "Secundario", outline: "Contorno", text: "Texto" }),
    },
    {
      setting: "size",
      label: "Tamano",
      control: "choice",
      options: choicesOf({ small: "Pequeno", medium: "Medio", large: "Grande" }),
    },
    { setting: "alignment", label: "Alineacion", control: "choice", options: ALIGNMENTS },
    { setting: "newTab", label: "Abrir en nueva pestana", control: "check" },
  ],
};

/**
 * Builds checkbox rows from pairs of setting and label, in the order written: `{ sticky: "Header
 * fijo" }` gives one row for the setting "sticky". `Object.entries` returns the keys as plain
 * strings, so the cast restores the names that `Name` took from the argument.
 */
const shows = <Name extends string>(settings: Record<Name, string>) =>
  Object.entries<string>(settings).map(
    ([setting, label]): SettingRow<Name> => ({
      setting: setting as Name,
      label,
      control: "check",
    }),
  );

/** What the owner can change in each type of section. The document brings the values within their limits. */
export const sectionForms: SectionForms = {
  header: {
    name: "header",
    rows: shows({ logoVisible: "Mostrar logo", cartVisible: "Mostrar carrito", sticky: "Header fijo" }),
  },
  footer: { name: "footer", rows: shows({ showSocial: "Mostrar redes", showPolicies: "Mostrar politicas" }) },
  announcement: {
    name: "announcement",
    rows: [
      { setting: "text", label: "Mensaje", control: "text" },
      {
        setting: "tone",
        label: "Tono",
        control: "choice",
        name: "announcement-tone",
        options: choicesOf({ dark: "Oscuro", light: "Claro", accent: "Acento" }),
      },
    ],
  },
  hero: {
    rows: [
      title,
      { setting: "subtitle", label: "Texto", control: "area", rows: 3 },
      { control: "picture", label: "Imagen hero" },
      { control: "framing" },
      altText,
      animation("hero-animation"),
      {
        setting: "layout",
        label: "Distribucion",
        control: "choice",
        name: "hero-layout",
        options: choicesOf({ editorial: "Editorial", centered: "Centrado", split: "Texto e imagen" }),
      },
      { setting: "primaryCta", label: "Boton principal", control: "text", isHalf: true },
      { setting: "secondaryCta", label: "Boton secundario", control: "text", isHalf: true },
      { control: "note", text: SECONDARY_BUTTON_NOTE },
    ],
  },
  text: {
    name: "text-element",
    rows: [
      { setting: "eyebrow", label: "Entradilla", control: "text" },
      { ...title, placeholder: "Un titulo que cuenta tu historia" },
      { ...text, rows: 7, placeholder: "Escribe aqui el contenido de esta seccion." },
      { setting: "alignment", label: "Alineacion", control: "choice", options: ALIGNMENTS },
      { setting: "width", label: "Ancho", control: "choice", options: choicesOf(TEXT_WIDTHS) },
    ],
  },
  image: {
    name: "image-element",
    rows: [
      { control: "picture", label: "Imagen independiente" },
      { control: "framing" },
      altText,
      { setting: "caption", label: "Pie de imagen", control: "text" },
      { setting: "width", label: "Ancho", control: "choice", options: choicesOf({ ...TEXT_WIDTHS, full: "Completo" }) },
      animation(),
    ],
  },
  button: link,
  link,
  divider: {
    name: "divider",
    rows: [
      { setting: "width", label: "Ancho %", control: "number", min: 10, max: 100, isHalf: true },
      { setting: "thickness", label: "Grosor px", control: "number", min: 1, max: 12, isHalf: true },
      {
        setting: "style",
        label: "Estilo",
        control: "choice",
        options: choicesOf({ solid: "Solido", dashed: "Guiones", dotted: "Puntos" }),
      },
      { setting: "color", label: "Color", control: "color" },
    ],
  },
  spacer: {
    name: "spacer",
    rows: [
      { setting: "height", label: "Altura px", control: "number", min: 8, max: 320 },
      {
        control: "note",
        text: "Usa el espacio para dar ritmo; demasiados espacios grandes pueden perjudicar la experiencia movil.",
      },
    ],
  },
  textImage: pictureAndText("Imagen de seccion"),
  gallery: pictureAndText("Imagen de galeria"),
  contact: heading,
  policies: heading,
  testimonials: heading,
  categories: heading,
  programmableWidget: {
    name: "programmable",
    rows: [
      { setting: "title", label: "Nombre de la funcion", control: "text" },
      { setting: "height", label: "Alto del bloque (px)", control: "number", min: 240, max: 900 },
      {
        setting: "code",
        label: "HTML, CSS y JavaScript aislados",
        control: "area",
        rows: 14,
        isCode: true,
        placeholder: "<div>Tu funcion...</div>",
      },
      {
        control: "note",
        text: "El bloque no puede acceder a cookies, sesiones, inventario, formularios, red ni datos internos de Quorvi.",
      },
    ],
  },
};
