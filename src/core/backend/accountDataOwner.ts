/**
 * Whose data the application works on: the person's own, or those of the store that invited this device. Work that can
 * outlast a change of account takes the owner once, at its start, and uses `ownerDoc`.
 */
let dataOwner = "";

export function setAccountDataOwner(ownerUid = ""): void {
  dataOwner = ownerUid;
}

export const getAccountDataOwner = () => dataOwner;
