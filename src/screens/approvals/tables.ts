declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_flow_chart: never
  }
}

export {}
