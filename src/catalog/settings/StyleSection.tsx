/*
 * Lets the store pick the look of its catalog and, for one style, write a slogan. The mode decides
 * which styles are offered and which wording is used. A choice goes from the radio through
 * `StyleChoice` into the settings, and the new value then decides whether the slogan field is
 * shown. The first view is only reported here: its buttons open another view, where it is set.
 */
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import type { CatalogDisplayStyle } from "../displayStyle";
import { CatalogStylePreview } from "./CatalogStylePreview";
import type { CatalogBlockProps } from "./catalogBlock";
import { LONGEST_SLOGAN } from "./catalogStyleSettings";

/**
 * `value` is what the settings store and what the preview draws; the other two are only text for
 * the person choosing.
 */
interface StyleOption {
  value: CatalogDisplayStyle;
  name: string;
  description: string;
}

/**
 * Offered to shops and restaurants alike. An entry added here appears in both lists, and for shops
 * it comes before "list".
 */
const SHARED_STYLES: readonly StyleOption[] = [
  { value: "classic", name: "Clásico", description: "La vista actual, compacta y familiar." },
  { value: "editorial", name: "Editorial", description: "Fotos protagonistas, filtros y colecciones." },
];

/**
 * Only shops get "list". A restaurant whose settings still hold it sees no radio checked, and the
 * stored style stays until one is chosen.
 */
const SHOP_STYLES: readonly StyleOption[] = [
  ...SHARED_STYLES,
  { value: "list", name: "Lista", description: "Logo y slogan en el encabezado, con productos en filas." },
];

/** The style in which buyers see the products, and the catalog's first view. */
export function StyleSection({ values, change, restaurantMode, openCategoryView }: CatalogBlockProps) {
  // The slogan is edited only by a shop with the style "list". Choosing another style hides the
  // field but doesn't clear the text, so it is there again on return. Besides `maxLength`, the
  // handler cuts the text itself, so a value five characters too long loses its last five before
  // it reaches the settings.
  const { catalogDisplayStyle, catalogSlogan, catalogShowCategoriesFirst } = values;
  // Picks the wording by mode. The shop's text comes first and the restaurant's second; swapping
  // them would still compile, as both are strings.
  const say = (shop: string, restaurant: string) => (restaurantMode ? restaurant : shop);
  // The handler of "Configurar vista" is wrapped in a function so that the click event isn't
  // passed to `openCategoryView` as its argument. The other button passes "order".
  return (
    <SettingsBlock
      title="Estilo visual"
      text={say(
        "Escoge cómo se presenta el catálogo público sin cambiar productos, carrito ni pagos.",
        "Escoge cómo verán tus comensales los platos, bebidas y categorías.",
      )}
    >
      <StyleChoice
        label={say("Estilo visual del catálogo", "Estilo visual del menú")}
        options={restaurantMode ? SHARED_STYLES : SHOP_STYLES}
        value={catalogDisplayStyle}
        onChange={(style) => change({ catalogDisplayStyle: style })}
      />
      {!restaurantMode && catalogDisplayStyle === "list" && (
        <QuorviTextField
          id="catalog-slogan"
          label="Slogan del catálogo"
          placeholder="Objetos que acompañan tu día."
          hint="Se muestra debajo del nombre de la tienda en el diseño Lista."
          maxLength={LONGEST_SLOGAN}
          value={catalogSlogan}
          onChange={({ target }) => change({ catalogSlogan: target.value.slice(0, LONGEST_SLOGAN) })}
        />
      )}
      <div className="flex flex-wrap items-center gap-3 border-line border-t pt-3">
        <div className="min-w-0 flex-1 basis-[14rem]">
          <h4 className="font-medium">{say("Vista del catalogo", "Vista del menú")}</h4>
          <p className="text-muted text-small">
            {catalogShowCategoriesFirst
              ? "Primero se muestran categorias activas."
              : say("Primero se muestran productos.", "Primero se muestran platos y bebidas.")}
          </p>
        </div>
        <QuorviSecondaryButton onClick={() => openCategoryView()}>Configurar vista</QuorviSecondaryButton>
        <QuorviSecondaryButton onClick={() => openCategoryView("order")}>
          {say("Cambiar orden de productos", "Ordenar platos y bebidas")}
        </QuorviSecondaryButton>
      </div>
    </SettingsBlock>
  );
}

interface StyleChoiceProps {
  label: string;
  options: readonly StyleOption[];
  /** The chosen style. If it isn't offered, no option is selected. */
  value: CatalogDisplayStyle;
  /**
   * Called with the style of the radio that was clicked. The mark moves only once the parent
   * passes the new `value`.
   */
  onChange: (style: CatalogDisplayStyle) => void;
}

/**
 * The radios share one `name`, so the browser treats them as a group and the arrow keys move
 * between them. A second group with that name in the same form would join this one.
 */
function StyleChoice({ label, options, value, onChange }: StyleChoiceProps) {
  // Each input lies inside its label, so a click on the preview or the description selects the
  // style too.
  return (
    <fieldset aria-label={label} className="grid gap-2 sm:auto-cols-fr sm:grid-flow-col">
      {options.map(({ value: style, name, description }) => (
        <label
          key={style}
          className="grid cursor-pointer grid-cols-[6.5rem_1fr] items-center gap-x-3 gap-y-2 rounded-control border border-line p-2 hover:border-muted has-checked:border-ink has-focus-visible:outline-2 has-focus-visible:outline-ink sm:grid-cols-1 sm:content-start"
        >
          <CatalogStylePreview style={style} />
          <span className="flex min-w-0 items-start gap-2 sm:p-1">
            <input
              type="radio"
              name="catalog-display-style"
              checked={style === value}
              onChange={() => onChange(style)}
              className="size-5 shrink-0 accent-ink"
            />
            <span className="min-w-0">
              <span className="block font-medium">{name}</span>
              <span className="block text-muted text-small">{description}</span>
            </span>
          </span>
        </label>
      ))}
    </fieldset>
  );
}
