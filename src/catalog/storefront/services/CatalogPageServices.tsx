/*
 * Starts the side services of a shown catalog: search tags, installation, the offline copy and
 * measurement. The hooks keep their own state and hand back just what two banners need, one for
 * the offline notice and one for the buyer's consent. CatalogServices keys this component by the
 * catalog's id, so another catalog begins with fresh state.
 */
import { useEffect } from "react";
import { OverlayPortal } from "../../../ui/feedback/OverlayPortal";
import { TopBanner } from "../../../ui/feedback/TopBanner";
import { hasCatalogMarketingIntegrations } from "../../analytics/marketingTags";
import { getCatalogThemeStyle } from "../../catalogTheme";
import { CatalogMeasurementConsentBanner } from "../CatalogMeasurementConsentBanner";
import { applyCatalogSeoTags, type ShownCatalog } from "../searchEngineTags";
import { useCatalogInstallation } from "./useCatalogInstallation";
import { useCatalogMeasurement } from "./useCatalogMeasurement";
import { useOfflineCatalog } from "./useOfflineCatalog";

export default function CatalogPageServices(shown: ShownCatalog) {
  const { catalog, products, product = null, productToken, modes, view, face } = shown;
  useEffect(() => {
    // With a face, the page's tags stay as they are, while the hooks below still run.
    if (!face) applyCatalogSeoTags({ catalog, products, product, productToken, modes, view });
  }, [catalog, products, product, productToken, modes, view, face]);
  useCatalogInstallation(catalog);
  const { notice, dismissNotice } = useOfflineCatalog(catalog, face?.loadWindowsAhead);
  const { consent, answerConsent } = useCatalogMeasurement(catalog, product);
  // Measurement runs above whether or not the consent banner is drawn; that needs both modes and
  // marketing integrations.
  return (
    <>
      <TopBanner notification={notice ? { msg: notice, type: "warning" } : null} onClose={dismissNotice} />
      {modes && hasCatalogMarketingIntegrations(catalog) && (
        // The banner lies above all windows, because a buyer who came by a product's link sees that product first.
        <OverlayPortal>
          <div style={getCatalogThemeStyle(catalog)}>
            <CatalogMeasurementConsentBanner consent={consent} onChange={answerConsent} />
          </div>
        </OverlayPortal>
      )}
    </>
  );
}
