import { envios99PortalUrl } from "../../core/settings/deploymentSettings";

/** The pages of 99Envios' own site on which a store looks after its parcels, its money and its account. */
export const portalAddresses = {
  /** Also where a new account begins. */
  home: `${envios99PortalUrl}/`,
  signIn: `${envios99PortalUrl}/login-top`,
  wallet: `${envios99PortalUrl}/dashboard99/cartera-completa`,
  withdrawals: `${envios99PortalUrl}/dashboard99/retiros`,
  shipments: `${envios99PortalUrl}/dashboard99/envios-completos`,
  pickups: `${envios99PortalUrl}/dashboard99/recoleccion`,
};

/** Some deployments name no such site: nothing may lead there then. */
export const hasPortal = envios99PortalUrl !== "";
