/** True while the session token's own expiry lies ahead; any text that is not a token is refused. */
export function validateToken(token: string | null | undefined): boolean {
  const parts = token?.split('.') ?? [];
  if (parts.length !== 3) return false;
  try {
    const { exp } = JSON.parse(atob(parts[1].replace(/-/g, '+').replace(/_/g, '/')));
    return exp > Math.round(Date.now() / 1000);
  } catch {
    return false;
  }
}
