import { type ComponentProps, useState } from "react";
import { FoldedBlock } from "../../admin/settings/FoldedBlock";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { type CatalogMarketingIntegrations, normalizeCatalogMarketingIntegrations } from "../analytics/marketingTags";
import type { CatalogBlockProps } from "./catalogBlock";

const LONGEST_PASTE = 500;

/** By which networks count what their advertisements bring. */
export function AdTagsSection({ values, change }: CatalogBlockProps) {
  const [isOpen, setOpen] = useState(false);
  const typed = values.catalogMarketingIntegrations;
  const valid = normalizeCatalogMarketingIntegrations(typed);
  const count = [valid.googleAdsTagId, valid.metaPixelId, valid.tiktokPixelId].filter(Boolean).length;
  const describeField = (name: keyof CatalogMarketingIntegrations) => ({
    value: typed[name],
    isValid: valid[name] !== "",
    onType: (text: string) =>
      change({ catalogMarketingIntegrations: { ...typed, [name]: text.slice(0, LONGEST_PASTE) } }),
  });
  return (
    <FoldedBlock
      id="catalog-marketing-integrations"
      title="Publicidad y medición"
      text="Google Ads, Meta Ads y TikTok Ads"
      badge={count === 0 ? "Opcional" : `${count} ${count === 1 ? "configurada" : "configuradas"}`}
      isOpen={isOpen}
      onToggle={() => setOpen(!isOpen)}
    >
      <p className="text-small">
        Puedes pegar el identificador o el fragmento oficial. Quorvi extrae solo el identificador válido y nunca guarda
        código de scripts.
      </p>
      <div className="grid items-start gap-3 sm:grid-cols-3">
        <AdTagField
          {...describeField("googleAdsTagId")}
          id="catalog-google-ads-tag-id"
          label="Google Ads"
          placeholder="AW-123456789"
          hint="ID de etiqueta global."
        />
        <AdTagField
          {...describeField("metaPixelId")}
          id="catalog-meta-pixel-id"
          label="Meta Pixel"
          inputMode="numeric"
          placeholder="123456789012345"
          hint="ID del conjunto de datos o píxel."
        />
        <AdTagField
          {...describeField("tiktokPixelId")}
          id="catalog-tiktok-pixel-id"
          label="TikTok Pixel"
          placeholder="C123ABC456DEF789"
          hint="ID del píxel de TikTok Ads."
        />
      </div>
      <AdTagField
        {...describeField("googleAdsConversionLabel")}
        id="catalog-google-ads-conversion-label"
        label="Etiqueta de conversión de pedido en Google Ads (opcional)"
        placeholder="AbCdEfGhIjKlMn"
      />
      <p className="text-muted text-small">
        Quorvi solicita consentimiento antes de cargar etiquetas externas y envía eventos estándar de visita, producto,
        carrito, inicio de compra y pedido creado. Los datos del cliente y del pago no se envían.
      </p>
      <p className="text-muted text-small">
        Guarda los cambios y publica el catálogo para activar o retirar estas etiquetas en el catálogo básico y la
        tienda web premium.
      </p>
    </FoldedBlock>
  );
}

interface AdTagFieldProps extends ComponentProps<typeof QuorviTextField> {
  isValid: boolean;
  onType: (text: string) => void;
}

/** What no network would know is lost with the next save: whoever leaves the field learns it before. */
function AdTagField({ isValid, onType, ...field }: AdTagFieldProps) {
  const [isEdited, setEdited] = useState(false);
  return (
    <QuorviTextField
      {...field}
      error={!isEdited && field.value && !isValid ? "No es un identificador válido. No se guardará." : undefined}
      autoComplete="off"
      autoCapitalize="none"
      spellCheck={false}
      onFocus={() => setEdited(true)}
      onBlur={() => setEdited(false)}
      onChange={({ target }) => onType(target.value)}
    />
  );
}
