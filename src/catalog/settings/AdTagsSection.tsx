/*
 * Lets the owner paste advertising ids, or whole code snippets that contain them, and shows at
 * once which ones are usable. The typed text lives in the settings form, while a normalized copy
 * is worked out again on each render. That copy feeds the badge and the warnings but doesn't
 * replace what the person typed, except when a long paste had to be searched for its id.
 */
import { useState } from "react";
import { FoldedBlock } from "../../store-settings/FoldedBlock";
import { type CatalogMarketingIntegrations, normalizeCatalogMarketingIntegrations } from "../analytics/marketingTags";
import { CheckedTextField } from "./CheckedTextField";
import type { CatalogBlockProps } from "./catalogBlock";

/**
 * The most characters kept in the form for a field, unless an id was found in a longer text.
 */
const LONGEST_TEXT = 500;

/** The ids by which advertising networks measure what their ads achieve. */
export function AdTagsSection({ values, change }: CatalogBlockProps) {
  // Whether the block is unfolded is local state. It starts folded and isn't part of the saved
  // settings.
  const [isOpen, setOpen] = useState(false);
  const typed = values.catalogMarketingIntegrations;
  // Normalizing the whole object gives each field its usable value, or a falsy one if the text
  // holds none.
  const valid = normalizeCatalogMarketingIntegrations(typed);
  // The conversion label is left out, because it belongs to the Google Ads tag and isn't a network
  // of its own. A valid Google tag with its label therefore counts as 1.
  const count = [valid.googleAdsTagId, valid.metaPixelId, valid.tiktokPixelId].filter(Boolean).length;
  // Builds the props that the four fields share. An empty field has no fault, since only text that
  // normalizes to nothing is reported.
  const describeField = (name: keyof CatalogMarketingIntegrations) => ({
    value: typed[name],
    // An invalid id isn't saved, so the person is warned.
    fault: typed[name] && !valid[name] ? "No es un identificador válido. No se guardará." : "",
    onType: (text: string) => {
      // Some networks name the shop only at the end of their code, so the whole text is searched before it is
      // shortened.
      const found = text.length > LONGEST_TEXT && normalizeCatalogMarketingIntegrations({ [name]: text })[name];
      // Copies the other ids, because they are stored together as one value and would be lost
      // otherwise. For a paste of 2,000 characters with the id near the end, the id itself is
      // stored. If none is found, the first 500 characters stay, so the warning can appear.
      // Shorter texts are stored as typed.
      change({ catalogMarketingIntegrations: { ...typed, [name]: found || text.slice(0, LONGEST_TEXT) } });
    },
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
        <CheckedTextField
          {...describeField("googleAdsTagId")}
          id="catalog-google-ads-tag-id"
          label="Google Ads"
          placeholder="AW-123456789"
          hint="ID de etiqueta global."
        />
        <CheckedTextField
          {...describeField("metaPixelId")}
          id="catalog-meta-pixel-id"
          label="Meta Pixel"
          inputMode="numeric"
          placeholder="123456789012345"
          hint="ID del conjunto de datos o píxel."
        />
        <CheckedTextField
          {...describeField("tiktokPixelId")}
          id="catalog-tiktok-pixel-id"
          label="TikTok Pixel"
          placeholder="C123ABC456DEF789"
          hint="ID del píxel de TikTok Ads."
        />
      </div>
      <CheckedTextField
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
