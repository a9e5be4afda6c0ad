/** The address of a local engine's GraphQL endpoint. */
export function endpointForPort(port: number): string {
  return `http://localhost:${port}/graphql`;
}

export function portFromEndpoint(endpoint: string | null | undefined): number | undefined {
  const port = /:(\d+)\//.exec(endpoint ?? '')?.[1];
  return port === undefined ? undefined : Number(port);
}
