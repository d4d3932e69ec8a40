/*
 * Shows the block for Google's product feed: its address, a test file, the count of products and
 * the steps left to do at Google. A feature flag decides whether the block can be toggled and
 * whether it has the feed or a notice. The rows come from the parent and are turned into a count
 * and a CSV by functions made for this feed. `FeedAddress` lays these out and takes the settings
 * that only Google needs as children, whose edits go out through `change`.
 */
import { isGoogleMerchantFeedEnabled } from "../../../core/settings/featureFlags";
import { FoldedBlock } from "../../../store-settings/FoldedBlock";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { TypedTextField } from "../../../ui/controls/TypedTextField";
import { saveFeedFile } from "../../feeds/feedFiles";
import type { FeedBaseRow } from "../../feeds/feedRows";
import {
  buildGoogleMerchantCsv,
  getGoogleMerchantFeedUrl,
  summarizeGoogleMerchantFeed,
} from "../../feeds/googleMerchantFeed";
import { normalizeGoogleSiteVerificationToken } from "../../siteVerificationToken";
import type { CatalogBlockProps } from "../catalogBlock";
import { FeedAddress, FeedSteps } from "./FeedAddress";
import type { FeedSectionProps } from "./feedSection";

const STEPS = [
  "Crea o verifica tu negocio en Merchant Center.",
  "Agrega esta URL como fuente de datos programada.",
  "Configura Colombia, COP, envios y devoluciones.",
  "Corrige diagnosticos antes de activar anuncios.",
];

/**
 * While the feature is off, `onToggle` is withheld, the badge says so and a notice replaces the
 * address. The steps stand outside that choice and are part of the content either way.
 */
export function GoogleMerchantSection({ id, isFeedOpen, onToggle, rows, ...props }: FeedSectionProps) {
  // The watermark switch depends on `catalogWatermark.enabled`: without a watermark in the catalog
  // there is nothing to turn off for Google.
  const { store, values, showNotification } = props;
  return (
    <FoldedBlock
      id={id}
      title="Google Merchant Center"
      text="Feed de productos para Google"
      badge={isGoogleMerchantFeedEnabled ? "Feed disponible" : "No habilitado"}
      isOpen={isFeedOpen}
      onToggle={isGoogleMerchantFeedEnabled ? onToggle : undefined}
    >
      <p className="text-small">
        Usa un contrato separado del feed de Meta para evitar atributos incompatibles. La vinculacion de la cuenta y las
        politicas se completan directamente en Merchant Center.
      </p>
      {isGoogleMerchantFeedEnabled ? (
        <FeedAddress
          title="URL preparada para Google"
          address={getGoogleMerchantFeedUrl(store.id)}
          rows={rows}
          describeCount={describeCount}
          saveFile={(shown) => saveFeedFile("google", store, buildGoogleMerchantCsv(shown))}
          showNotification={showNotification}
        >
          <VerificationField {...props} />
          {values.catalogWatermark.enabled && <WatermarkSwitch {...props} />}
        </FeedAddress>
      ) : (
        <div className="rounded-control bg-surface-2 p-3">
          <h4 className="font-medium">Google Merchant no habilitado</h4>
          <p className="text-muted text-small">Este canal necesita su propia activación.</p>
        </div>
      )}
      <FeedSteps steps={STEPS} />
    </FoldedBlock>
  );
}

/**
 * With 8 publishable products of 10 and 2 skipped, the text begins "Listos para feed: 8/10.
 * Omitidos: 2." It is declared outside the component so that its identity stays the same, because
 * `FeedAddress` recalculates the count whenever this function changes.
 */
function describeCount(rows: readonly FeedBaseRow[]): string {
  const { publishableProducts, totalProducts, skippedProducts } = summarizeGoogleMerchantFeed(rows);
  return `Listos para feed: ${publishableProducts}/${totalProducts}. Omitidos: ${skippedProducts}. Publica el catalogo despues de cambiar productos para actualizar esta URL.`;
}

/**
 * Serves as the placeholder and within the hint, so both show the tag in the same form.
 */
const TAG_FORM = '<meta name="google-site-verification" content="...">';

/** The field for the tag that Google gives to a shop. When it is left, only the token remains. */
function VerificationField({ values, change }: Pick<CatalogBlockProps, "values" | "change">) {
  // `read` turns what was typed into the value to keep, so a pasted tag and a bare token are both
  // accepted. The patch names just this one setting.
  return (
    <TypedTextField
      id="google-merchant-site-verification-token"
      label="Etiqueta HTML de verificación"
      hint={`Puedes pegar la etiqueta completa o solo el token. Quorvi publicará ${TAG_FORM} en el catálogo.`}
      placeholder={TAG_FORM}
      autoComplete="off"
      autoCapitalize="none"
      spellCheck={false}
      value={values.googleMerchantSiteVerificationToken}
      read={normalizeGoogleSiteVerificationToken}
      onChange={(googleMerchantSiteVerificationToken) => change({ googleMerchantSiteVerificationToken })}
    />
  );
}

function WatermarkSwitch({ values, change }: Pick<CatalogBlockProps, "values" | "change">) {
  // The patch carries the watermark object in full, with `merchantEnabled` replaced in a copy. Its
  // other settings, such as `enabled`, go along unchanged, and the object in `values` isn't
  // modified.
  const { catalogWatermark } = values;
  return (
    <div className="flex flex-col gap-2">
      <QuorviSwitch
        id="merchant-watermark-enabled"
        label="Marca de agua en fotos de Merchant"
        description="Desactívala para enviar a Google las fotos originales. Guarda y publica para aplicar el cambio."
        checked={catalogWatermark.merchantEnabled}
        onChange={({ target }) =>
          change({ catalogWatermark: { ...catalogWatermark, merchantEnabled: target.checked } })
        }
      />
      <p className="text-small text-warn">
        Google Merchant no admite marcas de agua superpuestas y puede rechazar estas imágenes. Recomendamos desactivar
        esta opción para ese canal.
      </p>
    </div>
  );
}
