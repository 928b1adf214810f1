// The grammar of the script language. Its actions only call the unit compiler, which checks the program and writes the
// code; what a construct compiles to stands there.
//
// The parser reads one token ahead before it does anything, so errors and code take the line of the token before.

%language "C"
%define api.pure full
%define api.prefix {script_}
%define api.token.prefix {T_}
%define parse.error simple
// The end of a unit is the place of the token after "@end", so that token must have been read before its rule is done.
%define lr.default-reduction accepting
%param {script::UnitCompiler& compiler}
%expect 4
// The parser counts its errors, and nobody asks how many there were.
%initial-action { (void)yynerrs; }

%code requires {
#include "script/compiler/syntax.h"

namespace vexlor::SessionInterpreter {
class UnitCompiler;
}
namespace script = vexlor::SessionInterpreter;
}

%code {
#include "script/type_codes.h"
#include "script/compiler/unit_compiler.h"

// One fixed stack: an exception that leaves the parse has nothing to free.
#define YYINITDEPTH 10000
#define YYMAXDEPTH 10000

static int script_lex(SCRIPT_STYPE* value, script::UnitCompiler& compiler) { return compiler.NextToken(*value); }
static void script_error(script::UnitCompiler& compiler, const char* message) { compiler.SyntaxError(message); }

using namespace script;

static VariableList* Appended(VariableList* list, VariableList* more) {
  VariableList* last = list;
  while (last->next) last = last->next;
  last->next = more;
  return list;
}
}

%union {
  int number;
  float real;
  bool flag;
  const std::string* name;
  script::ScriptString* text;
  script::FUNCPARAMTYPE type;
  script::Expression* expression;
  script::PathElement* path;
  script::Argument* arguments;
  script::Parameter* parameters;
  script::UnitReference* units;
  script::TemplateArgument* templateArguments;
  script::NameList* names;
  script::VariableList* variables;
  script::InitialValue* initialValues;
  script::ForeachSource* foreachSource;
  script::ArrayInitialiser* array;
  script::PropertySections* sections;
  script::FunctionHead* function;
  script::OperatorName* operatorName;
  script::TPoolVariable* variable;
  script::TPoolLabel* label;
}

%token NIL "nil" UNIT "unit" USES "uses" FRIENDS "friends" DIM "dim" CONST "const" ENUM "enum" DLLIMPORT "dllimport"
%token CDECL "cdecl" STDCALL "stdcall" PASCAL "pascal" RESERVED "reserved" FUNCTION "function" USAGE "usage"
%token OPERATOR "operator" VIRTUAL "virtual" FUNDEF "fundef" PROPERTY "property" ASSERT "assert" IF "if" ELSE "else"
%token WHILE "while" DO "do" FOR "for" FOREACH "foreach" FOREACH_REVERSE "foreach_reverse" CONTINUE "continue"
%token BREAK "break" GOTO "goto" GOSUB "gosub" RETURN "return" EXIT "exit" SWITCH "switch" CASE "case"
%token DEFAULT "default" COUNTOF "countof" INSTO "insto" DELFROM "delfrom" PUSHTO "pushto" POPFROM "popfrom"
%token CATTO "catto" CPTO "cpto" MVTO "mvto" MVCATTO "mvcatto" INCREF "incref" DECREF "decref" FUNIDOF "funidof"
%token AS "as" IS "is" DUPFROM "dupfrom" INT "int" FLT "flt" CHR "chr" STR "str" USE "use" FUN "fun"
%token INHERITED "inherited"
%token ADD_SET "+=" SUBTRACT_SET "-=" MULTIPLY_SET "*=" DIVIDE_SET "/=" REMAINDER_SET "%=" AND_SET "&=" XOR_SET "^="
%token OR_SET "|=" LEFT_SET "<<=" RIGHT_SET ">>=" OR_NIL "??" OR_ELSE "||" AND_THEN "&&" EQUAL "==" NOT_EQUAL "!="
%token AT_LEAST ">=" AT_MOST "<=" RANGE ".." LEFT "<<" RIGHT ">>" TRUTH "!!" DECREMENT "--" INCREMENT "++"
%token <name> IDENT
%token <text> STRING
%token <number> INTEGER CHAR
%token <real> FLOAT

%nonassoc WITHOUT_ELSE
%nonassoc "else"
%right '=' "+=" "-=" "*=" "/=" "%=" "&=" "^=" "|=" "<<=" ">>="
%right '?' ':'
%right "??"
%left "||"
%left "&&"
%left '|'
%left '^'
%left '&'
%left "==" "!="
%left '<' "<=" '>' ">="
%left "<<" ">>"
%left '+' '-'
%left '*' '/' '%'
%right '!' "!!" '~' "dupfrom" SIGN

%type <names> template_params_opt template_param_list
%type <variables> declared_name_list dim_typed_decl foreach_var_list foreach_var
%type <units> base_unit_opt unitref_list unitref
%type <templateArguments> template_arg_list template_arg
%type <type> type_spec scalar_type array_type ref_type array_ref_type is_type param_type return_type_opt
%type <type> array_init_type_opt
%type <text> name_suffix_opt
%type <name> entity_name inherited_name_opt
%type <flag> virtual_opt foreach_keyword
%type <number> calling_convention_opt compound_assign_op array_copy_keyword
%type <function> function_head
%type <operatorName> function_name
%type <parameters> dll_param_list_opt dll_param_list param_list_opt param_list property_index_opt property_index_list
%type <sections> property_accessor_list
%type <variable> declared_name
%type <array> array_initializer
%type <initialValues> array_init_list array_init_element
%type <foreachSource> foreach_source
%type <expression> expr value_expr literal evaluated_expr init_value template_value for_condition_opt
%type <path> path_element variable_path
%type <arguments> arg_list_opt arg_list argument ctor_args delfrom_args copy_args_opt subscript_list
%type <label> if_head

%%

// The parse ends at "@end"; "unit" is the token that may follow it.
script: top_items | top_items "unit" { compiler.SyntaxError("syntax error"); }

top_items:
    %empty
  | "unit" IDENT name_suffix_opt template_params_opt base_unit_opt
      { if (!compiler.UnitHeader(*$2, $3, $4, $5)) YYACCEPT; } ';'
  | top_items top_item { compiler.ResetNodes(); }

name_suffix_opt: %empty { $$ = nullptr; } | STRING

template_params_opt: %empty { $$ = nullptr; } | '<' template_param_list '>' { $$ = $2; }

template_param_list:
    IDENT { $$ = compiler.Make<NameList>({$1}); }
  | IDENT ',' template_param_list { $$ = compiler.Make<NameList>({$1, $3}); }

base_unit_opt:
    %empty { $$ = nullptr; }
  | '(' ')' { $$ = compiler.Make<UnitReference>({}); }
  | '(' unitref ')' { $$ = $2; }

unitref_list: unitref | unitref ',' unitref_list { $$ = $1; $$->next = $3; }

unitref:
    IDENT { $$ = compiler.Make<UnitReference>({$1}); }
  | IDENT '<' template_arg_list '>' { $$ = compiler.Make<UnitReference>({$1, $3}); }

template_arg_list: template_arg | template_arg ',' template_arg_list { $$ = $1; $$->next = $3; }

template_arg:
    type_spec { $$ = compiler.Make<TemplateArgument>({$1}); }
  | literal { $$ = compiler.Make<TemplateArgument>({PARAM_NONE, $1}); }
  | '(' template_value ')' { $$ = compiler.Make<TemplateArgument>({PARAM_NONE, $2}); }

type_spec: scalar_type | array_type

top_item:
    "uses" unitref_list ';' { compiler.Uses($2); }
  | "friends" unitref_list ';' { compiler.Friends($2); }
  | '@' IDENT { if (!compiler.SessionDirective(*$2)) YYACCEPT; }
  | IDENT ':' { compiler.DefineLabel(*$1); }
  | dim_decl ';'
  | "const" const_item_list ';'
  | "enum" { compiler.BeginEnumeration(); } enum_list ';'
  | "dllimport" '(' init_value ')' calling_convention_opt entity_name '(' dll_param_list_opt ')' return_type_opt ';'
      { compiler.ImportDllFunction($3, $5, $6, $8, $10); }
  | function_head ';' { compiler.DeclareFunction(*$1); }
  | function_head '{' { compiler.BeginFunction(*$1); } inner_statements '}' { compiler.EndFunction(); }
  | "fundef" entity_name '(' param_list_opt ')' return_type_opt ';' { compiler.DeclareFunctionType($2, $4, $6); }
  | property_decl
  | block
  | statement { compiler.RefuseStatement(); }
  | error ';' { compiler.Recover(); }
  | error '}' { compiler.Recover(); }

function_head:
    virtual_opt "function" function_name '(' param_list_opt ')' return_type_opt
      { $$ = compiler.Make<FunctionHead>({FunctionHead::Function, $1, $3, $5, $7}); }
  | virtual_opt "operator" function_name '(' param_list_opt ')' return_type_opt
      { $$ = compiler.Make<FunctionHead>({FunctionHead::Operator, $1, $3, $5, $7}); }
  | virtual_opt "usage" '(' param_list_opt ')'
      { $$ = compiler.Make<FunctionHead>({FunctionHead::Usage, $1, nullptr, $4, 0}); }

statement:
    simple_statement ';'
  | "goto" IDENT ';' { compiler.Goto(*$2); }
  | "gosub" IDENT ';' { compiler.Gosub(*$2); }
  | "return" ';' { compiler.Return(nullptr); }
  | "return" expr ';' { compiler.Return($2); }
  | "exit" ';' { compiler.Exit(nullptr); }
  | "exit" expr ';' { compiler.Exit($2); }
  | "assert" '(' expr ')' ';' { compiler.Assert($3); }
  | if_head inner_statement %prec WITHOUT_ELSE { compiler.EndIf($1); }
  | if_head inner_statement "else" <label>{ $$ = compiler.BeginElse($1); } inner_statement { compiler.EndIf($4); }
  | "do" { compiler.BeginDo(); } inner_statement "while" '(' expr ')' ';' { compiler.EndDo($6); }
  | "while" { compiler.BeginWhile(); } '(' expr ')' { compiler.WhileCondition($4); } inner_statement
      { compiler.EndLoop(); }
  | for_statement
  | foreach_statement
  | switch_statement
  | "break" ';' { compiler.Break(); }
  | "continue" ';' { compiler.Continue(); }

inner_statement: block | dim_decl ';' | statement

inner_statements: %empty | inner_statements inner_statement { compiler.ResetNodes(); }

block: '{' { compiler.BeginBlock(); } inner_statements '}' { compiler.EndBlock(); }

if_head: "if" '(' expr ')' { $$ = compiler.BeginIf($3); }

for_statement:
    "for" '(' { compiler.BeginFor(); } for_clause_list ';' { compiler.BeginForCondition(); }
    for_condition_opt ';' { compiler.BeginForStep($7); } for_clause_list ')' { compiler.BeginForBody(); }
    inner_statement { compiler.EndLoop(); }

for_condition_opt: %empty { $$ = nullptr; } | expr

for_clause_list: for_clause | for_clause_list ',' for_clause

for_clause: simple_statement | dim_decl

foreach_statement:
    foreach_keyword '(' { compiler.BeginForeach(); } foreach_var_list ':' foreach_source ')'
    { compiler.BeginForeachBody($1, $4, *$6); } inner_statement { compiler.EndLoop(); }

foreach_keyword: "foreach" { $$ = false; } | "foreach_reverse" { $$ = true; }

foreach_var_list: foreach_var | foreach_var ';' foreach_var_list { $$ = Appended($1, $3); }

foreach_var: dim_typed_decl | declared_name_list

foreach_source:
    variable_path { $$ = compiler.Make<ForeachSource>({$1}); }
  | expr ".." expr { $$ = compiler.Make<ForeachSource>({nullptr, $1, $3}); }

switch_statement: "switch" '(' expr ')' { compiler.BeginSwitch($3); } '{' switch_body '}' { compiler.EndSwitch(); }

switch_body:
    %empty
  | switch_body "case" expr { compiler.Case($3, nullptr); } ':'
  | switch_body "case" expr ".." expr { compiler.Case($3, $5); } ':'
  | switch_body "default" { compiler.Default(); } ':'
  | switch_body inner_statement { compiler.ResetNodes(); }

property_decl:
    "property" entity_name property_index_opt "as" scalar_type property_accessor_list ';'
      { compiler.DeclareProperty($2, $3, $5, *$6); }

property_index_opt: %empty { $$ = nullptr; } | property_index_list

property_index_list:
    '[' IDENT "as" scalar_type ']' { $$ = compiler.MakeParameter($4, $2, nullptr); }
  | '[' IDENT "as" scalar_type ']' property_index_list { $$ = compiler.MakeParameter($4, $2, $6); }

property_accessor_list:
    %empty { $$ = compiler.Make<PropertySections>({}); }
  | property_accessor_list IDENT IDENT { compiler.AddAccessor(*$1, *$2, *$3); }
  | property_accessor_list IDENT IDENT '[' init_value ']' { compiler.AddElementAccessor(*$1, *$2, *$3, $5); }

function_name:
    "++" { $$ = compiler.MakeOperatorName("++", OperatorName::Step); }
  | "--" { $$ = compiler.MakeOperatorName("--", OperatorName::Step); }
  | '~' { $$ = compiler.MakeOperatorName("~", OperatorName::Unary); }
  | '+' { $$ = compiler.MakeOperatorName("+", OperatorName::Sign); }
  | '-' { $$ = compiler.MakeOperatorName("-", OperatorName::Sign); }
  | '*' { $$ = compiler.MakeOperatorName("*", OperatorName::Binary); }
  | '/' { $$ = compiler.MakeOperatorName("/", OperatorName::Binary); }
  | '%' { $$ = compiler.MakeOperatorName("%", OperatorName::Binary); }
  | '&' { $$ = compiler.MakeOperatorName("&", OperatorName::Binary); }
  | '|' { $$ = compiler.MakeOperatorName("|", OperatorName::Binary); }
  | '^' { $$ = compiler.MakeOperatorName("^", OperatorName::Binary); }
  | '=' { $$ = compiler.MakeOperatorName("=", OperatorName::Assignment); }
  | compound_assign_op { $$ = compiler.MakeOperatorName(CompoundOperatorText($1), OperatorName::Assignment); }
  | "==" { $$ = compiler.MakeOperatorName("==", OperatorName::Binary); }
  | '>' { $$ = compiler.MakeOperatorName(">", OperatorName::Binary); }
  | ">=" { $$ = compiler.MakeOperatorName(">=", OperatorName::Binary); }
  | '<' { $$ = compiler.MakeOperatorName("<", OperatorName::Binary); }
  | "<=" { $$ = compiler.MakeOperatorName("<=", OperatorName::Binary); }
  | "!=" { $$ = compiler.MakeOperatorName("!=", OperatorName::Binary); }
  | '!' { $$ = compiler.MakeOperatorName("!", OperatorName::Unary); }
  | "<<" { $$ = compiler.MakeOperatorName("<<", OperatorName::Binary); }
  | ">>" { $$ = compiler.MakeOperatorName(">>", OperatorName::Binary); }
  | "&&" { $$ = compiler.MakeOperatorName("&&", OperatorName::Binary); }
  | "||" { $$ = compiler.MakeOperatorName("||", OperatorName::Binary); }
  | "!!" { $$ = compiler.MakeOperatorName("!!", OperatorName::Truth); }
  | entity_name { $$ = compiler.Make<OperatorName>({$1, OperatorName::Identifier}); }

calling_convention_opt:
    %empty { $$ = 0; }
  | "cdecl" { $$ = 0; }
  | "stdcall" { $$ = 1; }
  | "pascal" { $$ = 2; }
  | "reserved" { $$ = 3; }

virtual_opt: %empty { $$ = false; } | "virtual" { $$ = true; compiler.CheckVirtualAllowed(); }

entity_name: IDENT { $$ = compiler.FreeEntityName($1); }

dim_decl: dim_typed_decl | "dim" var_init_list

dim_typed_decl:
    "dim" declared_name_list { $$ = $2; compiler.DeclareUntyped($2); }
  | "dim" declared_name_list "as" type_spec { $$ = $2; compiler.DeclareVariables($2, $4); }

declared_name: IDENT { $$ = compiler.DeclaredName(*$1); }

declared_name_list:
    declared_name { $$ = compiler.Make<VariableList>({$1}); }
  | declared_name ',' declared_name_list { $$ = compiler.Make<VariableList>({$1, $3}); }

var_init_list: var_init | var_init ',' var_init_list

var_init:
    declared_name '=' init_value { compiler.InitialiseVariable($1, $3); }
  | declared_name '[' ']' '=' array_initializer { compiler.InitialiseArray($1, *$5); }

array_initializer:
    array_init_type_opt '{' array_init_list '}' { $$ = compiler.Make<ArrayInitialiser>({$1, $3}); }

array_init_type_opt:
    %empty { $$ = 0; }
  | "chr" { $$ = PARAM_CHR; }
  | "flt" { $$ = PARAM_FLT; }
  | "int" { $$ = PARAM_INT; }
  | "str" { $$ = PARAM_STR; }

// A list is kept in a ring: the value is its last element, whose next is the first.
array_init_list:
    array_init_element { $$ = $1; $$->next = $$; }
  | array_init_list ',' array_init_element { $$ = $3; $$->next = $1->next; $1->next = $$; }

array_init_element:
    init_value { $$ = compiler.Make<InitialValue>({$1}); }
  | init_value ".." init_value { $$ = compiler.Make<InitialValue>({$1, $3}); compiler.CheckRange(*$$); }

evaluated_expr: expr { $$ = compiler.Evaluate($1); }

template_value: { compiler.BeginEvaluation(true); } evaluated_expr { $$ = $2; }

init_value: { compiler.BeginEvaluation(false); } evaluated_expr { $$ = $2; }

const_item:
    declared_name '=' init_value { compiler.DeclareConstant($1, $3); }
  | declared_name '[' ']' '=' array_initializer { compiler.DeclareConstantArray($1, *$5); }

const_item_list: const_item | const_item_list ',' const_item

enum_list: enum_item | enum_list ',' enum_item

enum_item:
    declared_name '=' init_value { compiler.DeclareEnumerator($1, $3); }
  | declared_name { compiler.DeclareEnumerator($1, nullptr); }

scalar_type:
    "int" { $$ = PARAM_INT; }
  | "flt" { $$ = PARAM_FLT; }
  | "chr" { $$ = PARAM_CHR; }
  | "str" { $$ = PARAM_STR; }
  | "use" '<' unitref '>' { $$ = compiler.ObjectTypeCode(*$3); }
  | "fun" '<' IDENT '>' { $$ = compiler.FunctionTypeCode(nullptr, *$3); }
  | "fun" '<' unitref '.' IDENT '>' { $$ = compiler.FunctionTypeCode($3, *$5); }

array_type: scalar_type '[' ']' { $$ = ArrayCode($1); }

ref_type: scalar_type '&' { $$ = ReferenceCode($1); }

array_ref_type: scalar_type '&' '[' ']' { $$ = ReferenceCode(ArrayCode($1)); }

is_type: "is" type_spec { $$ = $2; }

param_type:
    "as" type_spec { $$ = $2; }
  | "as" ref_type { $$ = $2; }
  | "as" array_ref_type { $$ = $2; }

return_type_opt: %empty { $$ = 0; } | "as" scalar_type { $$ = $2; }

dll_param_list_opt: %empty { $$ = nullptr; } | dll_param_list

dll_param_list:
    param_type { $$ = compiler.MakeParameter($1, nullptr, nullptr); }
  | IDENT param_type { $$ = compiler.MakeParameter($2, $1, nullptr); }
  | param_type ',' dll_param_list { $$ = compiler.MakeParameter($1, nullptr, $3); }
  | IDENT param_type ',' dll_param_list { $$ = compiler.MakeParameter($2, $1, $4); }

param_list_opt: %empty { $$ = nullptr; } | param_list

param_list:
    IDENT param_type { $$ = compiler.MakeParameter($2, $1, nullptr); }
  | IDENT param_type ',' param_list { $$ = compiler.MakeParameter($2, $1, $4); }

simple_statement:
    variable_path '.' "default" '=' expr { compiler.SetDefaultElement($1, $5); }
  | variable_path '=' "nil" { compiler.SetNil($1); }
  | "insto" '(' variable_path ',' expr ',' expr ')' { compiler.InsertInto($3, $5, $7); }
  | "delfrom" '(' variable_path delfrom_args ')' { compiler.DeleteFrom($3, $4); }
  | "pushto" '(' variable_path ',' expr ')' { compiler.PushTo($3, $5); }
  | "incref" '(' expr ')' { compiler.ChangeReferences($3, true); }
  | "decref" '(' expr ')' { compiler.ChangeReferences($3, false); }
  | array_copy_keyword '(' variable_path ',' variable_path copy_args_opt ')'
      { compiler.CopyArray(static_cast<ArrayCopy>($1), $3, $5, $6); }
  | expr { compiler.ExpressionStatement($1); }
  | %empty

array_copy_keyword:
    "catto" { $$ = static_cast<int>(ArrayCopy::Append); }
  | "cpto" { $$ = static_cast<int>(ArrayCopy::Replace); }
  | "mvto" { $$ = static_cast<int>(ArrayCopy::Move); }
  | "mvcatto" { $$ = static_cast<int>(ArrayCopy::MoveAppend); }

delfrom_args:
    ',' expr { $$ = compiler.DeleteArguments($2, nullptr); }
  | ',' expr ',' expr { $$ = compiler.DeleteArguments($2, $4); }

copy_args_opt:
    %empty { $$ = nullptr; }
  | ',' expr { $$ = compiler.SliceArguments($2, nullptr); }
  | ',' expr ',' expr { $$ = compiler.SliceArguments($2, $4); }

expr: value_expr | variable_path { $$ = compiler.MakeVariableExpr($1); }

value_expr:
    literal
  | expr "==" expr { $$ = compiler.Compare(OP_EQUAL, "==", $1, $3); }
  | expr '>' expr { $$ = compiler.Compare(OP_GREATER, ">", $1, $3); }
  | expr ">=" expr { $$ = compiler.Compare(OP_GREATER_EQUAL, ">=", $1, $3); }
  | expr '<' expr { $$ = compiler.Compare(OP_LESS, "<", $1, $3); }
  | expr "<=" expr { $$ = compiler.Compare(OP_LESS_EQUAL, "<=", $1, $3); }
  | expr "!=" expr { $$ = compiler.Compare(OP_NOT_EQUAL, "!=", $1, $3); }
  | expr "&&" expr { $$ = compiler.AndThen($1, $3); }
  | expr "||" expr { $$ = compiler.OrElse($1, $3); }
  | "!!" expr { $$ = compiler.Truth($2); }
  | '!' expr { $$ = compiler.Not($2); }
  | expr '+' expr { $$ = compiler.Arithmetic(OP_ADD, "+", $1, $3); }
  | expr '-' expr { $$ = compiler.Arithmetic(OP_SUBTRACT, "-", $1, $3); }
  | expr '*' expr { $$ = compiler.Arithmetic(OP_MULTIPLY, "*", $1, $3); }
  | expr '/' expr { $$ = compiler.Arithmetic(OP_DIVIDE, "/", $1, $3); }
  | expr '%' expr { $$ = compiler.Arithmetic(OP_REMAINDER, "%", $1, $3); }
  | expr '&' expr { $$ = compiler.Bitwise(OP_BIT_AND, "&", $1, $3); }
  | expr '^' expr { $$ = compiler.Bitwise(OP_BIT_XOR, "^", $1, $3); }
  | expr '|' expr { $$ = compiler.Bitwise(OP_BIT_OR, "|", $1, $3); }
  | expr "<<" expr { $$ = compiler.Shift(OP_SHIFT_LEFT, "<<", $1, $3); }
  | expr ">>" expr { $$ = compiler.Shift(OP_SHIFT_RIGHT, ">>", $1, $3); }
  | '~' expr { $$ = compiler.Complement($2); }
  | '-' expr %prec SIGN { $$ = compiler.Negate($2); }
  | '+' expr %prec SIGN { $$ = compiler.Plus($2); }
  | "str" '(' expr ')' { $$ = compiler.Convert(OP_TO_STRING, $3); }
  | "int" '(' expr ')' { $$ = compiler.Convert(OP_TO_INTEGER, $3); }
  | "flt" '(' expr ')' { $$ = compiler.Convert(OP_TO_FLOAT, $3); }
  | "chr" '(' expr ')' { $$ = compiler.Convert(OP_TO_CHAR, $3); }
  | "fun" '<' IDENT '>' '(' expr ')' { $$ = compiler.CastFunction(nullptr, *$3, $6); }
  | "fun" '<' unitref '.' IDENT '>' '(' expr ')' { $$ = compiler.CastFunction($3, *$5, $8); }
  | "use" '<' unitref '>' ctor_args { $$ = compiler.CastOrCreateObject($3, $5); }
  | "use" unitref ctor_args { $$ = compiler.MakeUsageExpr($2, $3); }
  | "dupfrom" expr { $$ = compiler.Duplicate($2); }
  | variable_path '=' expr { $$ = compiler.Assign($1, $3); }
  | variable_path compound_assign_op expr %prec '=' { $$ = compiler.CompoundAssign($1, $2, $3); }
  | "popfrom" '(' variable_path ')' { $$ = compiler.PopFrom($3); }
  | variable_path "is" "nil" { $$ = compiler.IsNil($1); }
  | variable_path is_type { $$ = compiler.IsType($1, $2); }
  | "++" variable_path { $$ = compiler.Step($2, true, true); }
  | "--" variable_path { $$ = compiler.Step($2, false, true); }
  | variable_path "++" { $$ = compiler.Step($1, true, false); }
  | variable_path "--" { $$ = compiler.Step($1, false, false); }
  | "funidof" '(' variable_path ')' { $$ = compiler.FunctionId($3); }
  | "countof" '(' variable_path ')' { $$ = compiler.CountOf($3); }
  | "countof" '(' variable_path ')' '=' expr { $$ = compiler.SetCountOf($3, $6); }
  | variable_path '(' arg_list_opt ')' { $$ = compiler.MakeFunctionCallExpr($1, $3); }
  | "inherited" inherited_name_opt '(' arg_list_opt ')' { $$ = compiler.CallInherited(nullptr, $2, $4); }
  | "inherited" unitref '.' inherited_name_opt '(' arg_list_opt ')' { $$ = compiler.CallInherited($2, $4, $6); }
  | variable_path "??" expr { $$ = compiler.OrNil($1, $3); }
  | expr '?' expr ':' expr { $$ = compiler.Conditional($1, $3, $5); }
  | '(' expr ')' { $$ = compiler.Parenthesise($2); }

compound_assign_op:
    "+=" { $$ = OP_ADD; }
  | "-=" { $$ = OP_SUBTRACT; }
  | "*=" { $$ = OP_MULTIPLY; }
  | "/=" { $$ = OP_DIVIDE; }
  | "%=" { $$ = OP_REMAINDER; }
  | "&=" { $$ = OP_BIT_AND; }
  | "^=" { $$ = OP_BIT_XOR; }
  | "|=" { $$ = OP_BIT_OR; }
  | "<<=" { $$ = OP_SHIFT_LEFT; }
  | ">>=" { $$ = OP_SHIFT_RIGHT; }

literal:
    INTEGER { $$ = compiler.IntegerLiteral($1); }
  | FLOAT { $$ = compiler.FloatLiteral($1); }
  | STRING { $$ = compiler.StringLiteral($1); }
  | CHAR { $$ = compiler.CharacterLiteral($1); }

inherited_name_opt: %empty { $$ = nullptr; } | IDENT

path_element:
    IDENT { $$ = compiler.Make<PathElement>({$1}); }
  | IDENT subscript_list { $$ = compiler.Make<PathElement>({$1, $2}); }

variable_path: path_element { $$ = $1; $$->last = $$; } | variable_path '.' path_element { $$ = $1; $$->last = $$->last->next = $3; }

ctor_args: '(' arg_list_opt ')' { $$ = $2; }

arg_list_opt: %empty { $$ = nullptr; } | arg_list

argument:
    value_expr { $$ = compiler.MakeArgument($1); }
  | variable_path { $$ = compiler.MakeArgumentExpr($1); }

arg_list: argument | argument ',' arg_list { $$ = $1; $$->next = $3; }

subscript_list:
    '[' expr ']' { $$ = compiler.MakeArgument($2); }
  | '[' expr ']' subscript_list { $$ = compiler.MakeArgument($2); $$->next = $4; }

%%
