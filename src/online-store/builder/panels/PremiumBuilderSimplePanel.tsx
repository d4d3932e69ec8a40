/*
 * Puts the main settings of a store into one column of cards: texts, pictures, colours, templates
 * and the preview size. Values are read from three places, the builder document, the draft's brand
 * and the store record, and changes go back as small patches through the parent's callbacks. The
 * cards for texts and pictures each look up the same home cover, so they edit one section between
 * them, and both leave out its fields when there is none. The cards for style and templates are
 * memoized and get just the props they use, so typing in a text need not draw them again.
 */
import { memo, useCallback } from "react";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumBuilderPage } from "../../../store-design/builderPage";
import type { PremiumBuilderTheme } from "../../../store-design/builderTheme";
import type { PremiumBreakpoint } from "../../../store-design/designSystem/recipes";
import { getPremiumBuilderPage } from "../../../store-design/documentPages";
import { findPremiumHomeCover } from "../../../store-design/editing/publication";
import type { PremiumSectionSettings } from "../../../store-design/sectionSettings/sectionSettings";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import { premiumBuilderViewports } from "../builderTables";
import { PremiumColorField, PremiumField, PremiumTextArea, PremiumTextInput } from "../controls/fields";
import { premiumTypographyOptions } from "../controls/lookOptions";
import { PremiumImageFramingControl } from "../controls/PremiumImageFramingControl";
import { PremiumSegmentedControl } from "../controls/PremiumSegmentedControl";
import { PanelCard, PanelHead } from "../controls/panelParts";
import { PremiumBuilderImageUploadField, type PremiumImagePatch } from "../images/PremiumBuilderImageUploadField";
import { Note } from "../inspector/InspectorParts";
import { SECONDARY_BUTTON_NOTE } from "../inspector/sections/sectionForms";
import { PaletteSwatches } from "../templates/PaletteSwatches";
import { listPremiumTemplates } from "../templates/storeTemplates";
import { listPremiumThemePresets } from "../templates/themePresets";

interface PremiumBuilderSimplePanelProps {
  builder: PremiumBuilder;
  /**
   * Holds the brand, which is stored apart from the builder document. The name, the logo and the
   * fallback for the cover picture come from it.
   */
  draft: PremiumStoreConfig;
  store: StoreRecord;
  /** The id of the store that pictures are uploaded for. */
  mediaStoreId: string;
  onThemePatch: (patch: Partial<PremiumBuilderTheme>) => void;
  onStylePreset: (presetId: string) => void;
  onDraftBrandPatch: (patch: Partial<PremiumStoreConfig["brand"]>) => void;
  /**
   * Carries the section's id, as the cover may lie on another page than the active one.
   */
  onSectionSettingsPatch: (sectionId: string, patch: object) => void;
  /**
   * Carries no page id, so the receiver must apply it to the page whose SEO title is shown in the
   * texts card.
   */
  onSeoPatch: (patch: Partial<PremiumBuilderPage["seo"]>) => void;
  onApplyTemplate: (templateId: string) => void;
  onDeviceMode: (mode: PremiumBreakpoint) => void;
}

/** Offers the few things that make a store the owner's own, in one column, without the other tools. */
export function PremiumBuilderSimplePanel(props: PremiumBuilderSimplePanelProps) {
  const { builder, onThemePatch, onStylePreset, onApplyTemplate, onDeviceMode } = props;
  return (
    <div data-premium-builder-simple-panel="true" className="flex flex-col gap-4 p-4">
      <PanelHead
        eyebrow="Modo Simple"
        title="Edita lo esencial sin perderte en herramientas."
        text="Cambia textos, logo, imagen principal, colores y plantilla. Para capas, bloques y medidas finas usa Modo Pro."
      />
      <MainTexts {...props} />
      <MainPictures {...props} />
      <Style theme={builder.theme} onThemePatch={onThemePatch} onStylePreset={onStylePreset} />
      <QuickTemplates onApplyTemplate={onApplyTemplate} />
      <PanelCard data-premium-builder-simple-preview="true" title="Vista previa">
        <PremiumSegmentedControl
          label="simple-device-preview"
          ariaLabel="Vista previa"
          value={builder.deviceMode}
          options={VIEWPORTS}
          onChange={onDeviceMode}
        />
      </PanelCard>
    </div>
  );
}

/**
 * Memoized on its single prop: it is drawn again when onApplyTemplate changes identity, so the
 * parent should pass a stable function. It offers the first templates in the order of the list,
 * and a press applies one at once, without asking here.
 */
const QuickTemplates = memo(function QuickTemplates({
  onApplyTemplate,
}: Pick<PremiumBuilderSimplePanelProps, "onApplyTemplate">) {
  return (
    <PanelCard data-premium-builder-simple-templates="true" title="Plantillas rapidas">
      {listPremiumTemplates()
        .slice(0, FEW)
        .map(({ id, name, description, pageCount }) => (
          <button key={id} type="button" onClick={() => onApplyTemplate(id)} className={CHOICE}>
            <span className="block font-medium text-small">{name}</span>
            <span className="block text-caption text-muted">{description}</span>
            <span className="mt-1 block text-caption text-muted">{pageCount} paginas · redistribucion completa</span>
          </button>
        ))}
    </PanelCard>
  );
});

/**
 * Limits both the templates and the theme presets. The constants may stand below QuickTemplates
 * because they are read when it renders, after the module has loaded.
 */
const FEW = 4;
const CHOICE = "min-h-11 w-full rounded-control border border-line p-2.5 text-left hover:border-ink";
/**
 * Renames the id to value, the shape the segmented control takes. Built once, as the table of
 * viewports doesn't depend on props.
 */
const VIEWPORTS = premiumBuilderViewports.map(({ id, label }) => ({ value: id, label }));

/** Edits the cover of the home page, whichever page is active. */
function MainTexts(props: PremiumBuilderSimplePanelProps) {
  // An empty brand name falls back to the store's own: with "" in the draft and "Luna" in the
  // store, the field receives "Luna". Typing changes the brand and leaves the store record alone.
  const { builder, draft, store, onDraftBrandPatch, onSectionSettingsPatch, onSeoPatch } = props;
  // Gives the card's text and the SEO title. The cover is looked up separately, so the two need
  // not belong to the same page.
  const page = getPremiumBuilderPage(builder);
  // Without a cover the hero fields are left out, while the name and the SEO title can still be
  // edited.
  const cover = findPremiumHomeCover(builder);
  return (
    <PanelCard data-premium-builder-simple-content="true" title="Textos principales" text={page.title || "Inicio"}>
      <PremiumField label="Nombre visible">
        <PremiumTextInput
          value={draft.brand.name || store.name || ""}
          onChange={({ target }) => onDraftBrandPatch({ name: target.value })}
        />
      </PremiumField>
      {cover && (
        <CoverTexts
          // The key gives each cover its own fields.
          key={cover.id}
          settings={cover.settings}
          onChange={(patch) => onSectionSettingsPatch(cover.id, patch)}
        />
      )}
      {/* The key gives each page its own field. */}
      <PremiumField key={page.id} label="Titulo SEO">
        <PremiumTextInput value={page.seo.title} onChange={({ target }) => onSeoPatch({ title: target.value })} />
      </PremiumField>
    </PanelCard>
  );
}

interface CoverTextsProps {
  settings: PremiumSectionSettings<"hero">;
  onChange: (patch: Partial<PremiumSectionSettings<"hero">>) => void;
}

/**
 * Sends a patch with just the field that changed, such as { title } for the heading. It doesn't
 * know the cover's id; MainTexts adds that before the patch goes to the parent.
 */
function CoverTexts({ settings, onChange }: CoverTextsProps) {
  const { title, subtitle, primaryCta, secondaryCta } = settings;
  return (
    <>
      <PremiumField label="Titulo hero">
        <PremiumTextInput value={title} onChange={({ target }) => onChange({ title: target.value })} />
      </PremiumField>
      <PremiumField label="Texto hero">
        <PremiumTextArea rows={3} value={subtitle} onChange={({ target }) => onChange({ subtitle: target.value })} />
      </PremiumField>
      <div className="grid grid-cols-2 gap-2">
        <PremiumField label="Boton principal">
          <PremiumTextInput value={primaryCta} onChange={({ target }) => onChange({ primaryCta: target.value })} />
        </PremiumField>
        <PremiumField label="Boton secundario">
          <PremiumTextInput value={secondaryCta} onChange={({ target }) => onChange({ secondaryCta: target.value })} />
        </PremiumField>
      </div>
      <Note>{SECONDARY_BUTTON_NOTE}</Note>
    </>
  );
}

function MainPictures(props: PremiumBuilderSimplePanelProps) {
  const { builder, draft, mediaStoreId, onDraftBrandPatch, onSectionSettingsPatch } = props;
  const { brand } = draft;
  // The empty object lets this line work without a cover: coverId becomes an empty string and
  // cover undefined. Returning early instead would skip the hooks below, which React requires in
  // the same order on every render. The controls that use coverId are drawn only when there is a
  // cover.
  const { id: coverId = "", settings: cover } = findPremiumHomeCover(builder) ?? {};
  // Renames the fields of an uploaded picture to those of the brand's logo. The callback keeps its
  // identity while onDraftBrandPatch does.
  const changeLogo = useCallback(
    ({ imageUrl, imageAsset }: PremiumImagePatch) => onDraftBrandPatch({ logoUrl: imageUrl, logoAsset: imageAsset }),
    [onDraftBrandPatch],
  );
  // Writes to the cover section alone. The framing control uses it directly, so a change of
  // framing doesn't touch the brand.
  const frameCover = useCallback(
    (patch: object) => onSectionSettingsPatch(coverId, patch),
    [coverId, onSectionSettingsPatch],
  );
  // Stores a new cover picture twice, in the section and in the brand, because the upload field
  // below shows the brand's picture when the section has none. If a patch with an empty address
  // went to the section alone, the brand's old picture would appear again.
  const changeCover = useCallback(
    (patch: PremiumImagePatch) => {
      frameCover(patch);
      // The brand uses other names for the same two values, so the patch can't be passed on as it
      // is.
      onDraftBrandPatch({ coverImageUrl: patch.imageUrl, coverAsset: patch.imageAsset });
    },
    [frameCover, onDraftBrandPatch],
  );
  return (
    <PanelCard data-premium-builder-simple-media="true" title="Imágenes">
      <PremiumBuilderImageUploadField
        ownerId="brand-logo"
        label="Logo"
        type="logo"
        value={brand.logoUrl}
        asset={brand.logoAsset}
        storeId={mediaStoreId}
        onPatch={changeLogo}
      />
      {cover && (
        <>
          <PremiumBuilderImageUploadField
            ownerId={coverId}
            label="Imagen hero"
            value={cover.imageUrl || brand.coverImageUrl}
            asset={cover.imageAsset ?? brand.coverAsset}
            storeId={mediaStoreId}
            onPatch={changeCover}
          />
          <PremiumImageFramingControl settings={cover} onChange={frameCover} />
        </>
      )}
    </PanelCard>
  );
}

/**
 * The names are keys of the theme's palette. "as const" keeps them as literal types, so that
 * palette[name] is checked by the compiler.
 */
const COLORS = [
  { name: "primary", label: "Principal" },
  { name: "accent", label: "Acento" },
  { name: "background", label: "Fondo" },
  { name: "text", label: "Texto" },
] as const;

interface StyleProps extends Pick<PremiumBuilderSimplePanelProps, "onThemePatch" | "onStylePreset"> {
  theme: PremiumBuilderTheme;
}

/**
 * Drawn again only when the theme or one of the two callbacks changes identity. Choosing a preset
 * sends just its id, and the parent decides what that changes in the theme.
 */
const Style = memo(function Style({ theme, onThemePatch, onStylePreset }: StyleProps) {
  // A patch is partial at the top level of the theme only. A new accent is therefore sent with the
  // whole palette, the other colours copied from this one; sending the accent alone would not be a
  // complete palette. The typography is a single value and goes by itself.
  const { palette, typography } = theme;
  return (
    <PanelCard data-premium-builder-simple-style="true" title="Colores y estilo">
      {COLORS.map(({ name, label }) => (
        <PremiumColorField
          key={name}
          label={label}
          value={palette[name]}
          onChange={({ target }) => onThemePatch({ palette: { ...palette, [name]: target.value } })}
        />
      ))}
      <PremiumField isGroup label="Tipografia">
        <PremiumSegmentedControl
          columns={2}
          label="simple-theme-typography"
          value={typography}
          options={premiumTypographyOptions}
          onChange={(id) => onThemePatch({ typography: id })}
        />
      </PremiumField>
      {listPremiumThemePresets()
        .slice(0, FEW)
        .map(({ id, name, description, theme: { palette: colors } }) => (
          <button
            key={id}
            type="button"
            data-premium-builder-simple-style-preset={id}
            onClick={() => onStylePreset(id)}
            className={CHOICE}
          >
            <span className="flex items-center justify-between gap-2 font-medium text-small">
              {name}
              <PaletteSwatches palette={colors} />
            </span>
            <span className="block text-caption text-muted">{description}</span>
          </button>
        ))}
    </PanelCard>
  );
});
