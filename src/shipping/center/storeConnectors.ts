import { shippingCenterClient } from "../../core/backend/backendClients";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import { type CarrierDescriptor, normalizeCarrierDescriptor } from "../connectors/carrierDescriptor";

/** The account, store and profile for which the cloud is asked. */
export interface ShippingScope {
  ownerUid: string;
  storeId: string;
  profileId: string;
}

export interface StoreConnector extends CarrierDescriptor {
  connected: boolean;
  /** True when Quorvi's servers support connecting an account. */
  canConnect: boolean;
}

/** Lists the connectors for the country, each with the store's own account. */
export async function listStoreConnectors(scope: ShippingScope, countryCode: string): Promise<StoreConnector[]> {
  const { connectors } = toFields(await shippingCenterClient.listConnectors({ ...scope, countryCode }));
  return Promise.all(
    asArray(connectors).map(async (given) => {
      const connector = normalizeCarrierDescriptor(given);
      const { connect } = toFields(toFields(given).operations);
      const connection = connector.status === "planned" ? {} : await readConnection(connector.id, scope);
      return {
        ...connector,
        connected: connection.connected === true,
        canConnect: toFields(connect).enabled !== false,
      };
    }),
  );
}

/** Returns nothing when a connector doesn't answer, so that the others are still shown. */
async function readConnection(connectorId: string, scope: ShippingScope): Promise<Fields> {
  const answer = await shippingCenterClient.getConnectionStatus(connectorId, scope).catch(() => undefined);
  return toFields(toFields(answer).connection);
}
