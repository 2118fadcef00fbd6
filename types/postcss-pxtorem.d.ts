/**
 * Without types of its own here, whatever is imported is `any`.
 */
declare module 'postcss-pxtorem'
