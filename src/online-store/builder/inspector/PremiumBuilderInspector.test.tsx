import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { createProducts } from "../../../catalog/storefront/testing/products";
import { toFields } from "../../../core/rules/cloudValues";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../../store-design/builderDocument";
import { normalizePremiumBuilderSection } from "../../../store-design/builderSection";
import { normalizePremiumBuilderTheme } from "../../../store-design/builderTheme";
import { setPremiumSectionResponsive } from "../../../store-design/editing/sections";
import { designSampleStore } from "../../../store-design/testing/designStore";
import {
  click,
  find,
  findButton,
  insert,
  prepareTestPage,
  type TextField,
} from "../../../ui/controls/testing/testPage";
import { PremiumBuilderInspector } from "./PremiumBuilderInspector";

// Keeps the upload code from being loaded: nothing is uploaded here.
vi.mock("../images/imageAssets", () => ({}));

// Lets `decode` succeed at once for every image, so code that waits for it goes on without real
// picture data.
Object.assign(HTMLImageElement.prototype, { decode: async () => {} });
const show = prepareTestPage();
const products = createProducts({ name: "Café de Nariño" }, { name: "Panela" }, { name: "Cacao" });
let builder: PremiumBuilder;
let selectedId: string;
let edits: number;

beforeEach(() => {
  const config = designSampleStore();
  builder = normalizePremiumBuilder(config.builder, config);
  edits = 0;
});

/** Opens the inspector with a document that takes over each change at once, as in the designer. */
function open(id: string): void {
  selectedId = id;
  // Reads `builder` when it is called, not when the page was rendered. Two changes from one click
  // therefore add up, instead of the second undoing the first.
  const change = (changes: Partial<PremiumBuilder>) => {
    edits++;
    builder = { ...builder, ...changes };
    // Uses the current selection rather than `id`. A field of the previous section may save only
    // while another one is being opened, and `id` would then lead back to the section just left.
    open(selectedId);
  };
  // Normalizes the merged section, so the tests see values after they were limited, as with 600
  // products that become 500.
  const changeSection = (sectionId: string, changes: object) => {
    const section = normalizePremiumBuilderSection({ ...builder.sections[sectionId], ...changes });
    change({ sections: { ...builder.sections, [sectionId]: section } });
  };
  show(
    <PremiumBuilderInspector
      builder={builder}
      selectedId={id}
      catalog={{ items: products, categories: [] }}
      onThemePatch={(patch) => change({ theme: normalizePremiumBuilderTheme({ ...builder.theme, ...patch }) })}
      onSectionPatch={(sectionId, { label }) => changeSection(sectionId, { label })}
      onSectionToggle={(sectionId) => changeSection(sectionId, { visible: !builder.sections[sectionId]?.visible })}
      onSectionSettingsPatch={(sectionId, patch) =>
        changeSection(sectionId, { settings: { ...builder.sections[sectionId]?.settings, ...patch } })
      }
      onResponsivePatch={(...patch) => change(setPremiumSectionResponsive(builder, ...patch))}
      onDeviceMode={(deviceMode) => change({ deviceMode })}
      onSeoPatch={() => undefined}
    />,
  );
}

/**
 * The default is evaluated at each call, so it follows the section opened last.
 */
const readSettings = (id = selectedId) => builder.sections[id]?.settings;

/**
 * Compares the whole text of the caption's first element and takes the first match on the page. It
 * throws when there is none, so that a renamed caption fails with a clear message.
 */
function findField(label: string): TextField {
  const captions = [...document.querySelectorAll("label")];
  const field = captions
    .find((caption) => caption.firstElementChild?.textContent === label)
    ?.querySelector<TextField>("input, textarea");
  if (!field) throw new Error(`No field is called ${label}`);
  return field;
}

function typeNumber(field: TextField, text: string): void {
  // React replaces the `value` setter on the element itself to track changes. Calling the
  // prototype's setter goes round that tracking, so React takes the following event for a real
  // change and calls `onChange`.
  const { set } = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value") ?? {};
  act(() => {
    set?.call(field, text);
    field.dispatchEvent(new InputEvent("input", { bubbles: true }));
  });
}

/**
 * Replaces the whole content and then leaves the field, so that anything a field does on blur is
 * done before the test looks.
 */
function write(field: TextField, text: string): void {
  act(() => field.focus());
  // A field for numbers has no text selection to replace.
  if (field.type === "number") typeNumber(field, text);
  else {
    act(() => field.select());
    insert(field, text);
  }
  act(() => field.blur());
}

// No section has the id "gone", which is why the theme is shown. The corners allow 32 at most, so
// 90 has to come back as 32 both in the field and in the document.
test("without a section, the look of the whole store is changed, within what it can be", () => {
  open("gone");
  expect(find("[data-premium-builder-inspector]").dataset.premiumBuilderInspector).toBe("theme");
  write(findField("Esquinas"), "90");
  expect(findField("Esquinas").value).toBe("32");
  click(find('[data-premium-builder-segmented="theme-typography"] button:nth-child(6)'));
  click(findButton("Pagina completa"));
  expect(builder.theme).toMatchObject({ radius: 32, typography: "editorial", productDetailMode: "page" });
});

test("a header can be hidden, but neither copied nor taken away", () => {
  open("header");
  expect(document.querySelectorAll('[type="checkbox"]')).toHaveLength(3);
  expect(["Copiar", "Borrar", "Bloqueado"].map((name) => findButton(name).disabled)).toEqual([true, true, true]);
  click(findButton("Ocultar"));
  expect(builder.sections.header?.visible).toBe(false);
  expect(findButton("Mostrar").disabled).toBe(false);
  open("faq");
  click(find('[type="checkbox"]'));
  expect(builder.sections.faq?.visible).toBe(false);
});

// The picture is read beforehand, since the preset must change the layout around it and not the
// picture itself. Two edits are expected: one for the settings and one for the phone's spacing,
// which go through separate callbacks.
test("a quick design keeps the picture, and sets each kind of screen by itself", () => {
  open("hero");
  const { imageUrl } = toFields(readSettings());
  click(find('[data-premium-builder-section-quick-preset="hero-centered"]'));
  expect(readSettings()).toMatchObject({ layout: "centered", animation: "none", imageUrl });
  expect(builder.sections.hero?.responsive.mobile).toEqual({ spacing: "compact" });
  expect(edits).toBe(2);
});

test.each([
  { href: "", warns: true },
  { href: "tel:3001234567", warns: true },
  { href: "/nosotros", warns: false },
  { href: "#premium-products", warns: false },
  { href: "https://quorvi.test", warns: false },
])("an owner is warned of a button that leads to $href: $warns", ({ href, warns }) => {
  // Starts with a link that is fine, so that even the empty text is a real change and the warning
  // can't stem from the initial state.
  const button = normalizePremiumBuilderSection({ type: "button", settings: { href: "https://before.test" } });
  builder = { ...builder, sections: { ...builder.sections, button } };
  open("button");
  write(findField("Destino seguro"), href);
  expect(readSettings()).toMatchObject({ href });
  expect(document.body.textContent.includes("El enlace no se publicara")).toBe(warns);
});

test("an owner writes, orders and takes away what speaks for the shop, and hints never go public", () => {
  open("benefits");
  const listTitles = () => toFields(readSettings()).items as { id: string; title: string; text: string }[];
  const first = listTitles()[0]?.title;
  // Clicks until the button is disabled, so the test finds the limit of six without knowing how
  // many benefits the sample has.
  while (!findButton("Agregar beneficio").disabled) click(findButton("Agregar beneficio"));
  expect(listTitles()).toHaveLength(6);
  expect(listTitles()[5]).toEqual({ id: "benefit-6", title: "Beneficio 6", text: "" });
  write(find('[aria-label="Beneficio 6"]'), "Empaque que no pesa ");
  click(findButton("Subir Beneficio 6"));
  click(findButton("Quitar Beneficio 1"));
  expect(listTitles().map(({ title }) => title)).not.toContain(first);
  // The sixth benefit moved from index 5 to 4, and taking away the first one shifted it to 3. The
  // space at its end must survive, or an owner couldn't type the next word.
  expect(listTitles()[3]?.title).toBe("Empaque que no pesa ");
  // The last benefit can't be removed, which also ends this loop.
  while (!findButton("Quitar Beneficio 1").disabled) click(findButton("Quitar Beneficio 1"));
  expect(listTitles()).toHaveLength(1);
});

test("products are chosen by their names, in the order in which buyers see them, or pasted", () => {
  const stored = { ...toFields(builder.sections.catalog), settings: { source: "manual" } };
  builder = { ...builder, sections: { ...builder.sections, catalog: normalizePremiumBuilderSection(stored) } };
  open("catalog");
  // A part of a name is enough, and "narino" must find "Nariño". The products are added in the
  // order in which they were searched for, not in that of the catalogue.
  for (const name of ["panel", "narino"]) {
    const search = find<TextField>('[aria-label="Buscar un producto"]');
    insert(search, name);
    act(() => search.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true, cancelable: true })));
  }
  expect(readSettings()).toMatchObject({ productIds: ["Panela", "Caf-de-Nari-o"] });
  click(findButton("Subir Café de Nariño"));
  expect(readSettings()).toMatchObject({ productIds: ["Caf-de-Nari-o", "Panela"] });
  // Mixes a comma, a Windows line break and an empty line as separators. "sal" is kept although
  // the catalogue has no such product.
  write(findField("IDs de productos"), "Cacao, Panela\r\n\nsal");
  expect(readSettings()).toMatchObject({ productIds: ["Cacao", "Panela", "sal"] });
});

// The limit and the title are stored in the settings and again in `collectionConfig`. An edit must
// reach both, and the limit must be cut to 500 in both.
test("what a list of products is called and how long it is stands in both places that say so", () => {
  open("featuredProducts");
  write(findField("Cantidad"), "600");
  write(findField("Titulo"), "Lo mejor de marzo");
  const { limit, title, collectionConfig } = toFields(readSettings());
  expect([limit, title]).toEqual([500, "Lo mejor de marzo"]);
  expect(collectionConfig).toMatchObject({ limit, title });
});

test("what was typed last belongs to the section that it was typed for", () => {
  open("hero");
  // Inserts without leaving the field, unlike `write`, so the text is still being edited when the
  // other section opens. It must go to "hero" and leave the label of "faq" empty.
  insert(findField("Nombre de esta seccion"), "Bienvenida");
  open("faq");
  expect([builder.sections.hero?.label, builder.sections.faq?.label]).toEqual(["Bienvenida", ""]);
});

test("colours that nobody can read are named, also where they can't be compared", () => {
  open("");
  const readContrast = () => find("[data-premium-builder-contrast-audit]").textContent;
  expect(document.body.textContent).toContain("Contraste OK");
  const { designSystem } = builder.theme;
  // This notation yields no ratio, so the check shows a dash and counts as not passed, even though
  // the colour is valid CSS.
  const color = { ...designSystem.tokens.color, onPrimary: "rgb(255, 255, 255)" };
  const theme = { ...builder.theme, designSystem: { ...designSystem, tokens: { ...designSystem.tokens, color } } };
  builder = { ...builder, theme: normalizePremiumBuilderTheme(theme) };
  open("");
  expect(document.body.textContent).toContain("Revisar contraste");
  expect(readContrast()).toContain("Botón principal—");
});

// 2000 is cut to 999, the most a radius may have. Comparing all tokens and recipes shows that an
// edit, which sends the whole system, doesn't disturb its neighbours.
test("one value of the visual system changes, and the others stay", () => {
  open("");
  const before = builder.theme.designSystem;
  write(findField("Radio lg"), "2000");
  const { tokens, recipes } = builder.theme.designSystem;
  expect(tokens).toEqual({ ...before.tokens, radius: { ...before.tokens.radius, lg: 999 } });
  expect(recipes).toEqual(before.recipes);
});

test("a phone can show a section otherwise, until its owner empties the value", () => {
  open("benefits");
  click(findButton("Movil"));
  // A phone has at most four columns, so 7 is stored as 4. Emptying the field later takes this
  // value away but keeps the section hidden there.
  write(findField("Columnas"), "7");
  click(find('[data-premium-builder-responsive-inspector] [type="checkbox"]'));
  expect(builder.sections.benefits?.responsive.mobile).toEqual({ hidden: true, columns: 4 });
  write(findField("Columnas"), "");
  expect(builder.sections.benefits?.responsive).toMatchObject({ desktop: {}, mobile: { hidden: true } });
  expect(findField("Columnas").value).toBe("");
});

test("an owner learns what their visitors won't get", () => {
  const widget = normalizePremiumBuilderSection({ type: "programmableWidget" });
  builder = { ...builder, sections: { ...builder.sections, programmableWidget: widget } };
  open("programmableWidget");
  // One character more than the limit, the smallest input that has to bring up the notice.
  write(findField("HTML, CSS y JavaScript aislados"), "a".repeat(24_001));
  expect(document.body.textContent).toContain("La función se cortó en 24.000 caracteres.");

  const newsletter = normalizePremiumBuilderSection({ type: "newsletter" });
  builder = { ...builder, sections: { ...builder.sections, newsletter } };
  open("newsletter");
  // The fourth type is one that needs options, so the warning stays until some are written. Empty
  // lines don't count as options, while a space at the end of one is kept.
  click(find('[data-premium-builder-segmented^="form-field-type-"] button:nth-child(4)'));
  expect(document.body.textContent).toContain("Sin opciones, los clientes no ven esta pregunta.");
  write(findField("Opciones"), "Mañana\n\nTarde ");
  expect(toFields(readSettings()).formFields).toMatchObject([{ options: ["Mañana", "Tarde "] }, {}, {}]);
  expect(document.body.textContent).not.toContain("Sin opciones");
});

// The section points to a definition that the document doesn't hold. There is nothing to sync with
// or to update, but detaching needs only the section itself and must stay possible.
test("a section whose saved one is gone keeps its contents, and can still go its own way", () => {
  const componentRef = { definitionId: "gone", revision: 3, synced: true };
  const faq = normalizePremiumBuilderSection({ ...builder.sections.faq, componentRef });
  builder = { ...builder, sections: { ...builder.sections, faq } };
  open("faq");
  expect(["Sincronizar", "Actualizar todos", "Desacoplar"].map((name) => findButton(name).disabled)).toEqual([
    true,
    true,
    false,
  ]);
});
