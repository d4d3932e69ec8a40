/*
 * Holds the fixed list of connectors and picks those that a store may see. The entries are written
 * in short form and completed once, when the module loads, by the same normalizing that a server's
 * answers go through. A search then filters that list by flag and by country. It returns the
 * registry's own descriptor objects in a new array, so callers must not change them.
 */
import { toFields } from "../../core/rules/cloudValues";
import {
  ANY_COUNTRY,
  normalizeCarrierDescriptor,
  normalizeCountryCode,
  shippingCapabilities,
} from "./carrierDescriptor";

/**
 * The lists overlap: MX and PR are in this one and in the North American one, so a store in Mexico
 * can see envia as well as shippo and easypost.
 */
const LATIN_AMERICA = "AR BO BR CL CO CR DO EC SV GT HN MX NI PA PY PE PR UY VE".split(" ");
const NORTH_AMERICA = "US CA MX PR".split(" ");
const EUROPE = "AT BE CZ DE DK ES FR GB IT NL PL PT SE".split(" ");

/**
 * Has no status, and an entry that gives none is completed as `planned`. Entries spread this
 * first, so a field of their own would win.
 */
const AGGREGATOR = { level: 1, category: "aggregator", authType: "api_key" };

/** The connectors that Quorvi has, and those that are planned. */
const shippingConnectorRegistry = [
  {
    id: "99envios",
    displayName: "99Envios",
    level: 2,
    category: "direct",
    status: "sandbox",
    authType: "credentials",
    countries: ["CO"],
    capabilities: "quotes labels cash_on_delivery pdf_label".split(" "),
    featureFlag: "shipping99Envios",
  },
  {
    ...AGGREGATOR,
    id: "envia",
    displayName: "Envia",
    status: "sandbox",
    countries: LATIN_AMERICA,
    capabilities:
      "quotes labels tracking pickups cancellation multi_parcel international customs pdf_label zpl_label".split(" "),
    featureFlag: "shippingEnvia",
    requiresFeatureFlag: true,
  },
  {
    ...AGGREGATOR,
    id: "shippo",
    displayName: "Shippo",
    countries: NORTH_AMERICA,
    capabilities: shippingCapabilities.filter((name) => !["cash_on_delivery", "drop_off_points"].includes(name)),
    featureFlag: "shippingShippo",
  },
  {
    ...AGGREGATOR,
    id: "sendcloud",
    displayName: "Sendcloud",
    countries: EUROPE,
    capabilities:
      "quotes labels tracking webhooks pickups drop_off_points cancellation returns multi_parcel international customs pdf_label zpl_label".split(
        " ",
      ),
    featureFlag: "shippingSendcloud",
  },
  {
    ...AGGREGATOR,
    id: "easypost",
    displayName: "EasyPost",
    countries: NORTH_AMERICA,
    capabilities: shippingCapabilities.filter(
      (name) => !["cash_on_delivery", "drop_off_points", "manifests"].includes(name),
    ),
    featureFlag: "shippingEasyPost",
  },
  {
    id: "quorvi-certified",
    displayName: "Conector certificado Quorvi",
    level: 3,
    category: "certified",
    authType: "remote_connector",
    requiresCertification: true,
    capabilities: shippingCapabilities,
    featureFlag: "shippingCertifiedConnectors",
  },
].map(normalizeCarrierDescriptor);

interface ConnectorSearch {
  /**
   * When it is left out, only connectors for all countries match, such as the certified one, whose
   * entry names no countries.
   */
  countryCode?: string;
  /** The store's feature flags, by name. */
  flags?: unknown;
}

/** Lists the connectors that are shown to a store of the country. */
export function listShippingConnectors({ countryCode = ANY_COUNTRY, flags }: ConnectorSearch = {}) {
  const country = normalizeCountryCode(countryCode);
  // `in` throws on `undefined`, so the flags are made a record before the filter uses them.
  const switches = toFields(flags);
  return shippingConnectorRegistry.filter(({ featureFlag, requiresFeatureFlag, countries }) => {
    // An absent flag hides only a connector that requires it; a present flag hides any connector
    // unless it is exactly `true`. With no flags, a store in CO therefore sees 99envios but not
    // envia.
    const isHidden = (requiresFeatureFlag || featureFlag in switches) && switches[featureFlag] !== true;
    return !isHidden && (countries.includes(ANY_COUNTRY) || countries.includes(country));
  });
}
