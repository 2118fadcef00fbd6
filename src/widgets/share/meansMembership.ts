/** What follows for whoever agrees to be somebody's member. The names in an invitation are free text, which may promise anything. */
export const meansMembership =
  '同意后，对方可以为您添加用药提醒。以上名称由对方填写，未经核实，请确认您认识对方。之后可在「我的-成员管理-权限管理」里关闭。'
