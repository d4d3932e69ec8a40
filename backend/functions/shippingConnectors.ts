import { toFields } from "../../src/core/rules/cloudValues";
import { listShippingConnectors } from "../../src/shipping/connectors/connectorRegistry";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { type OpenedStore, openStore } from "../openStore";
import { readText } from "../plainData";
import { parcelKeeper, shippingAccountKeeper, shippingStaff } from "../rights/profileRights";
import { findCarrierAccess } from "../shipping/carrierAccounts";
import {
  cancelConnectorShipment,
  describeConnectorShipment,
  openConnectorShipment,
  trackConnectorShipment,
} from "../shipping/connectorShipments";
import { addLabelLink } from "../shipping/labelLinks";
import { sampleApiKey } from "../shipping/sampleAccounts";

const ENVIOS_99 = "99envios";

/** Connects stores to carriers in general. 99Envios is only listed here, since it has functions of its own. */
export const shippingConnectorFunctions: FunctionGroup = {
  shippingListConnectors(request, call) {
    const { store } = openStore(request, call);
    const connectors = listShippingConnectors({
      countryCode: readText(request, "countryCode"),
      flags: store.shippingFeatureFlags,
    });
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
    const isConnected =
      providerId === ENVIOS_99
        ? findCarrierAccess(call, account, place) !== undefined
        : toFields(toFields(store.shippingConnectionsSummary)[providerId]).connected === true;
    return { connection: describeConnection(isConnected) };
  },

  shippingConnectProvider(request, call) {
    const opened = openStore(request, call, [shippingAccountKeeper]);
    const providerId = requireConnector(request, opened);
    if (toFields(request.credentials).apiKey !== sampleApiKey) {
      throw new ServiceError("FAILED_PRECONDITION", "El proveedor no reconoce esa API key.");
    }
    return writeConnection(opened, providerId, true);
  },

  shippingDisconnectProvider(request, call) {
    const opened = openStore(request, call, [shippingAccountKeeper]);
    return writeConnection(opened, requireConnector(request, opened), false);
  },

  shippingTrack(request, call) {
    const store = openConnectedStore(request, call);
    return trackConnectorShipment(openConnectorShipment(request, store), store);
  },

  shippingGetLabel(request, call) {
    const shipment = openConnectorShipment(request, openConnectedStore(request, call));
    const path = addLabelLink(call.draft, describeConnectorShipment(shipment));
    return { ok: true, label: { downloadUrl: call.toAddress(path), mimeType: "application/pdf" } };
  },

  shippingCancelShipment(request, call) {
    if (readText(request, "providerId") === ENVIOS_99) {
      throw new ServiceError("FAILED_PRECONDITION", "99Envios solo anula guías desde su propio portal.");
    }
    const store = openConnectedStore(request, call, parcelKeeper);
    return cancelConnectorShipment(openConnectorShipment(request, store), store);
  },
};

const describeConnection = (connected: boolean) => ({ connected, status: connected ? "connected" : "disconnected" });

/** Returns the id of the requested connector. The store has to see it, and it has to accept an API key. */
function requireConnector(request: PlainRecord, { store }: OpenedStore): string {
  const providerId = readText(request, "providerId");
  const flags = store.shippingFeatureFlags;
  const connector = listShippingConnectors({ countryCode: readText(store, "countryCode") || "CO", flags }).find(
    ({ id, authType, status }) => id === providerId && authType === "api_key" && status !== "planned",
  );
  if (!connector) throw new ServiceError("FAILED_PRECONDITION", "Este proveedor todavía no se puede conectar.");
  return providerId;
}

function writeConnection({ account, place }: OpenedStore, providerId: string, isConnected: boolean): PlainRecord {
  const connection = describeConnection(isConnected);
  account.merge("stores", place.storeId, { shippingConnectionsSummary: { [providerId]: connection } });
  return { ok: true, connection };
}

function openConnectedStore(request: PlainRecord, call: FunctionCall, right = shippingStaff): OpenedStore {
  const opened = openStore(request, call, [right]);
  const summary = toFields(opened.store.shippingConnectionsSummary);
  if (toFields(summary[readText(request, "providerId")]).connected !== true) {
    throw new ServiceError("FAILED_PRECONDITION", "Conecta primero la cuenta de este proveedor.");
  }
  return opened;
}
