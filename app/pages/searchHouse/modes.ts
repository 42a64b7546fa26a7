export type PickerMode = 'kf' | 'dp' | 'dpbz' | 'xzxf' | 'jz' | 'hjfw' | 'xzhj' | 'tf' | 'bdhy'
