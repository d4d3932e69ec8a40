import { openOutsidePage } from "../../core/native/inAppBrowser";
import { localMarketplaceUrl, mercadoLibreAuthorizationHost } from "../../core/settings/deploymentSettings";

const ACCEPTED_STARTS = [`https://${mercadoLibreAuthorizationHost}/`, localMarketplaceUrl && `${localMarketplaceUrl}/`]
  .filter(Boolean)
  .map((start) => start.toLowerCase());

/**
 * Opens the page of the marketplace where a seller allows Quorvi to manage their stock. In the Android shell it opens
 * above the application.
 */
export async function openMercadoLibreAuthorization(
  authorizationUrl: string | undefined,
  location: Pick<Location, "assign"> = window.location,
): Promise<void> {
  const address = String(authorizationUrl ?? "").trim();
  if (!ACCEPTED_STARTS.some((start) => address.toLowerCase().startsWith(start))) {
    throw new Error("Mercado Libre devolvio una URL de autorizacion invalida.");
  }
  await openOutsidePage(address, location);
}
