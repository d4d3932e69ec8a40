/*
 * Lets a store list connectors, connect or disconnect an account by API key, and follow, label or
 * cancel a parcel. Functions that need the connector's answer work in steps: one step checks
 * rights and gathers what is needed, the connector is asked outside of it, and a last step writes
 * if there is something to keep. Whether a provider is connected stands in the store's
 * `shippingConnectionsSummary`, while the access itself is kept separately. `openConnector` guards
 * changes to an account, `openParcel` guards work on a parcel.
 */
import { toFields } from "../../src/core/rules/cloudValues";
import { toText } from "../../src/core/rules/text";
import { listShippingConnectors } from "../../src/shipping/connectors/connectorRegistry";
import { refuse } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { type OpenedStore, openStore } from "../openStore";
import { readText } from "../plainData";
import { parcelKeeper, shippingAccountKeeper, shippingStaff } from "../rights/profileRights";
import { findCarrierAccess } from "../shipping/carrierAccounts";
import { forgetConnectorAccess, keepConnectorAccess, openConnectorAccess } from "../shipping/connectorAccounts";
import { noteParcelState, openConnectorParcel } from "../shipping/connectorParcels";

const ENVIOS_99 = "99envios";

/** Connects stores to carriers in general. 99Envios is only listed here, since it has functions of its own. */
export const shippingConnectorFunctions: FunctionGroup = {
  shippingListConnectors(request, call) {
    const { store } = openStore(request, call);
    const connectors = listShippingConnectors({
      countryCode: readText(request, "countryCode"),
      flags: store.shippingFeatureFlags,
    });
    // Connecting is offered only if this backend has the connectors service and the connector is
    // "available" or "sandbox". Others stay in the list with `enabled: false`.
    return {
      connectors: connectors.map((connector) => ({
        ...connector,
        operations: {
          connect: { enabled: call.hasService("connectors") && ["available", "sandbox"].includes(connector.status) },
        },
      })),
    };
  },

  shippingGetConnectionStatus(request, call) {
    const { place, account, store } = openStore(request, call);
    const providerId = readText(request, "providerId");
    // 99Envios counts as connected when an access to it is found. For other providers the summary
    // decides, and only an exact `true` counts.
    const isConnected =
      providerId === ENVIOS_99
        ? findCarrierAccess(call, account, place) !== undefined
        : toFields(toFields(store.shippingConnectionsSummary)[providerId]).connected === true;
    return { connection: describeConnection(isConnected) };
  },

  shippingConnectProvider: {
    async inSteps(request, step) {
      // Rights and provider are checked before the key goes out to the connector.
      const { connectors, providerId } = await step((call) => {
        const connectors = call.requireService("connectors");
        return { connectors, providerId: openConnector(request, call).providerId };
      });
      const access = await connectors.openAccount(providerId, toText(toFields(request.credentials).apiKey));
      return step((call) => {
        // The store is opened again because its rights or flags may have changed while the
        // connector was answering. If the connector refused the key, this step isn't reached and
        // nothing is written.
        const opened = openConnector(request, call);
        keepConnectorAccess(call, opened.place, providerId, access);
        return writeConnection(opened, true);
      });
    },
  },

  shippingDisconnectProvider(request, call) {
    const opened = openConnector(request, call);
    // The access and the summary change in the same call. If the summary still said connected,
    // `openParcel` would go on to look for an access that is gone.
    forgetConnectorAccess(call.draft, opened.place, opened.providerId);
    return writeConnection(opened, false);
  },

  shippingTrack: {
    async inSteps(request, step) {
      const { connectors, parcel, access } = await step((call) => openParcel(request, call));
      const state = await connectors.findParcelState(parcel, access);
      // The order may have changed during the wait, so the state is noted on a parcel that is
      // opened anew, not on the one from the first step.
      return step((call) => {
        const { opened, parcel } = openParcel(request, call);
        return noteParcelState(parcel, opened, state);
      });
    },
  },

  shippingGetLabel: {
    async inSteps(request, step) {
      const { connectors, parcel, access } = await step((call) => openParcel(request, call));
      // A label changes nothing in the store, so no second step follows.
      const downloadUrl = await connectors.getLabel(parcel, access);
      return { ok: true, label: { downloadUrl, mimeType: "application/pdf" } };
    },
  },

  shippingCancelShipment: {
    async inSteps(request, step) {
      // This comes before the parcel is opened, so people read the real reason instead of being
      // told to connect the account.
      if (readText(request, "providerId") === ENVIOS_99) {
        throw refuse("99Envios solo anula guías desde su propio portal.");
      }
      const { connectors, parcel, access } = await step((call) => openParcel(request, call, parcelKeeper));
      // If the connector refuses, this throws, and the order keeps the state it had.
      await connectors.cancelParcel(parcel, access);
      return step((call) => {
        const { opened, parcel } = openParcel(request, call, parcelKeeper);
        return noteParcelState(parcel, opened, "canceled");
      });
    },
  },
};

/**
 * The same shape is stored in the summary and sent to the device, so both agree on what
 * "connected" means.
 */
const describeConnection = (connected: boolean) => ({ connected, status: connected ? "connected" : "disconnected" });

interface OpenedConnector extends OpenedStore {
  providerId: string;
}

/** Opens the store's account at a connector. The store has to see the connector, which has to accept an API key. */
function openConnector(request: PlainRecord, call: FunctionCall): OpenedConnector {
  const opened = openStore(request, call, [shippingAccountKeeper]);
  const { store } = opened;
  const providerId = readText(request, "providerId");
  const flags = store.shippingFeatureFlags;
  // The country comes from the store here, not from the request as in the listing, and a store
  // without one counts as "CO". A provider that is hidden by country or flags is refused just like
  // an unknown one.
  const connector = listShippingConnectors({ countryCode: readText(store, "countryCode") || "CO", flags }).find(
    ({ id, authType, status }) => id === providerId && authType === "api_key" && status !== "planned",
  );
  if (!connector) throw refuse("Este proveedor todavía no se puede conectar.");
  return { ...opened, providerId };
}

function writeConnection({ account, place, providerId }: OpenedConnector, isConnected: boolean): PlainRecord {
  const connection = describeConnection(isConnected);
  account.merge("stores", place.storeId, { shippingConnectionsSummary: { [providerId]: connection } });
  return { ok: true, connection };
}

/** Opens a parcel of the store, with what is needed to ask its connector about it. */
function openParcel(request: PlainRecord, call: FunctionCall, right = shippingStaff) {
  const connectors = call.requireService("connectors");
  const opened = openStore(request, call, [right]);
  const summary = toFields(opened.store.shippingConnectionsSummary);
  // Checked before the parcel is looked up, so a store without a connection gets this refusal
  // whatever the order holds.
  if (toFields(summary[readText(request, "providerId")]).connected !== true) {
    throw refuse("Conecta primero la cuenta de este proveedor.");
  }
  const parcel = openConnectorParcel(request, opened);
  // The access belongs to the provider that the opened parcel names.
  return { connectors, opened, parcel, access: openConnectorAccess(call, opened.place, parcel.providerId) };
}
