declare module '../../backend/tables' {
  // prettier-ignore
  interface Tables {
    srv_rear_mall_evaluated_merchant:
      | 'order_code' | 'merchant_code' | 'service_score' | 'is_anonymous' | 'health_score' | 'speed_score'
  }
}

export {}
