import { useEffect, useState } from "react";
import { loadVerificationMediaObjectUrl } from "../../core/backend/storeMedia";

/**
 * A photo by which an owner proves who they are. Nobody opens it by an address: it is read with the rights of whoever is signed
 * in, and given up when it is no longer shown. Undefined until it is there, empty where it can't be had.
 */
export function useIdentityPhoto(path: string): string | undefined {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    let isWanted = true;
    const loading = loadVerificationMediaObjectUrl(path);
    void loading.then((loaded) => isWanted && setAddress(loaded));
    return () => {
      isWanted = false;
      setAddress(undefined);
      void loading.then((loaded) => loaded && URL.revokeObjectURL(loaded));
    };
  }, [path]);
  return address;
}
