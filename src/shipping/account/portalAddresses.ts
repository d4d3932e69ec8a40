import { envios99PortalUrl } from "../../core/settings/deploymentSettings";

/** The pages of 99Envios' own site for a store's parcels, money and account. */
export const portalAddresses = {
  /** The start page, where one can also create an account. */
  home: `${envios99PortalUrl}/`,
  signIn: `${envios99PortalUrl}/login-top`,
  wallet: `${envios99PortalUrl}/dashboard99/cartera-completa`,
  withdrawals: `${envios99PortalUrl}/dashboard99/retiros`,
  shipments: `${envios99PortalUrl}/dashboard99/envios-completos`,
  pickups: `${envios99PortalUrl}/dashboard99/recoleccion`,
};

/** False when the deployment names no site of 99Envios. Then nothing may link to it. */
export const hasPortal = envios99PortalUrl !== "";
